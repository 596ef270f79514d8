#include "app/phonecam/RecordCameraFtpFile.h"

void RecordCameraFtpFile::record(const std::string& /*path*/, int /*cameraId*/, std::int64_t /*endTime*/) {}
