#include "app/media/capture/CameraControllerLinux.h"

#include "app/media/capture/stream/CameraServer.h"
#include "engine/core/Log.h"

#include <algorithm>

namespace {

const std::string BACK = "Back Camera";
const std::string FRONT = "Front Camera";

/// By what the cameras say of themselves, then by their order. A single one has both names, as either may be asked for.
std::map<std::string, CameraDevice> nameCameras(const std::vector<CameraDevice>& devices) {
    using Side = CameraDevice::Side;
    std::map<std::string, CameraDevice> cameras;
    for (const CameraDevice& device : devices)
        if (device.side != Side::UNKNOWN)
            cameras.try_emplace(device.side == Side::BACK ? BACK : FRONT, device);
    for (const CameraDevice& device : devices)
        if (device.side == Side::UNKNOWN)
            cameras.try_emplace(cameras.contains(BACK) ? FRONT : BACK, device);
    if (cameras.size() == 1) {
        const CameraDevice only = cameras.begin()->second;
        cameras = {{BACK, only}, {FRONT, only}};
    }
    return cameras;
}

} // namespace

std::unique_ptr<CameraController> CameraController::create() {
    return std::make_unique<CameraControllerLinux>([] { return findCameraDevices(); },
                                                   std::make_unique<AudioController>(CAACEncoder::Framing::RAW));
}

CameraControllerLinux::CameraControllerLinux(DeviceSearch findDevices, std::unique_ptr<AudioController> audio)
    : m_findDevices(std::move(findDevices)),
      m_devices(m_findDevices()),
      m_cameras(nameCameras(m_devices)),
      m_units(*CameraServer::getInstance()),
      m_audio(std::move(audio)) {
    m_audio->setPcmCallback(
        [this](const std::vector<std::int16_t>& /*samples*/, int level) { m_audioDetecter.process(level); });
    m_audio->setAacCallback([this](const std::string& frame) {
        if (!frame.empty()) // as while the encoder begins
            CameraServer::getInstance()->putAudio(frame, m_audio->getAacAge());
    });
}

CameraControllerLinux::~CameraControllerLinux() {
    stop();
    m_light.turn(false);
}

// ---- Running

void CameraControllerLinux::start() {
    if (m_isRunning)
        return;
    m_isRunning = true;
    m_startTime = Clock::now();
    startCamera();
    m_audio->cleanAudioData(); // what was said to a camera that was off
    m_audio->startPlay();
    if (m_hears)
        m_audio->startRecord();
    m_detection.start([this](const CaptureThread::Pause& pause) {
        constexpr std::chrono::milliseconds INTERVAL(200);
        do
            m_videoDetecter.detect();
        while (pause(std::chrono::steady_clock::now() + INTERVAL));
    });
}

void CameraControllerLinux::startCamera() {
    const auto camera = m_cameras.find(m_camera);
    if (camera == m_cameras.end()) {
        engine::log("CameraController: there is no \"%s\"", m_camera.c_str());
        return;
    }
    const CaptureSource::Format format = camera->second.adapt(m_format);
    if (!m_encoder.open({format.width, format.height, format.frameRate, m_bitrate}))
        return;
    m_bitrateRatio = 1;
    CameraServer::getInstance()->setPictureSize(format.width, format.height);
    m_source = camera->second.open();
    m_source->start(format, [this](const AVFrame& picture) { takePicture(picture); });
}

void CameraControllerLinux::stop() {
    if (!m_isRunning)
        return;
    m_isRunning = false;
    m_audio->stopPlay();
    m_audio->stopRecord();
    m_source.reset();
    m_lastPicture = Clock::time_point();
    m_encoder.close();
    m_detection.stop();
    m_videoDetecter.forgetPicture();
}

bool CameraControllerLinux::isFilming() const {
    constexpr std::chrono::seconds LONGEST_PAUSE(10);
    return Clock::now() - m_lastPicture.load() < LONGEST_PAUSE;
}

void CameraControllerLinux::takePicture(const AVFrame& picture) {
    m_lastPicture = Clock::now();
    m_encoder.encode(picture, [this](std::string_view unit) { m_units.pushNal(unit); });
    m_units.endPicture();
    if (m_light.follow(picture))
        m_videoDetecter.setFrame(picture);
}

// ---- Choices

bool CameraControllerLinux::findNewCameras() {
    constexpr std::chrono::seconds PATIENCE(5);
    const bool hasCamera = !m_devices.empty() && !m_devices.front().path.empty();
    const bool isSilent = m_isRunning && Clock::now() - std::max(m_startTime, m_lastPicture.load()) > PATIENCE;
    if (hasCamera && !isSilent)
        return false;
    std::vector<CameraDevice> devices = m_findDevices();
    // It may come back, and the others show something else.
    const bool isOneMissing = !devices.empty() && devices.size() < m_devices.size();
    if (isOneMissing || devices == m_devices)
        return false;
    m_devices = std::move(devices);
    m_cameras = nameCameras(m_devices);
    return true;
}

std::vector<std::string> CameraControllerLinux::getCameraNames() const {
    std::vector<std::string> names;
    for (const auto& [name, camera] : m_cameras)
        names.push_back(name);
    return names;
}

std::vector<std::string> CameraControllerLinux::getCameraResolutionsByName(const std::string& name) const {
    std::vector<std::string> resolutions;
    const auto camera = m_cameras.find(name);
    if (camera == m_cameras.end())
        return resolutions;
    for (const auto& resolution : CAMERA_SIZES)
        if (camera->second.canShow(resolution.width, resolution.height))
            resolutions.emplace_back(resolution.name);
    return resolutions;
}

bool CameraControllerLinux::selectResolution(const std::string& resolution) {
    if (resolution == m_resolution)
        return false;
    m_resolution = resolution;
    const auto* const known = std::ranges::find(CAMERA_SIZES, resolution, [](const auto& each) { return each.name; });
    if (known != std::end(CAMERA_SIZES)) {
        m_format.width = known->width;
        m_format.height = known->height;
    }
    return true;
}

void CameraControllerLinux::updateBitrate(int bitrate) {
    constexpr int LOWEST = 128;
    const int usual = std::max(LOWEST, static_cast<int>(static_cast<float>(m_bitrate) * m_bitrateRatio));
    m_encoder.setBitrate(bitrate == 0 ? usual : bitrate);
}

void CameraControllerLinux::updateBitrateRatio(float ratio) {
    if (ratio <= 0.2F || ratio > 1)
        return;
    m_bitrateRatio = ratio;
    updateBitrate(0);
}

// ---- Sound

void CameraControllerLinux::turnOnCameraAudio() {
    m_hears = true;
    if (m_isRunning)
        m_audio->startRecord();
}

void CameraControllerLinux::turnOffCameraAudio() {
    m_hears = false;
    m_audio->stopRecord(); // the desktop tells its user who has the microphone
}

void CameraControllerLinux::pushAudioData(const std::string& data, AudioController::Coding coding) {
    m_audio->pushAudioData(data, coding);
}
