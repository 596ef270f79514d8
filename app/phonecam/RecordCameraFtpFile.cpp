#include "app/phonecam/RecordCameraFtpFile.h"

RecordCameraFtpFile::RecordCameraFtpFile(std::string /*path*/, int /*cameraId*/, std::int64_t /*startTime*/) {}

void RecordCameraFtpFile::start() {}
