#include "app/phonecam/RecordCameraFtpFile.h"

#include <utility>

RecordCameraFtpFile::RecordCameraFtpFile(std::string path, int cameraId, std::int64_t startTime)
    : m_path(std::move(path)),
      m_cameraId(cameraId),
      m_startTime(startTime) {}

void RecordCameraFtpFile::start() {}
