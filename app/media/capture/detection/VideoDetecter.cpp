#include "app/media/capture/detection/VideoDetecter.h"

#include "app/media/capture/CameraPicture.h"
#include "app/media/capture/detection/MotionSearch.h"
#include "engine/core/Data.h"
#include "engine/platform/FileUtils.h"

#include <opencv2/imgproc.hpp>

namespace {

/// Pictures are looked at, and shown, no wider than this.
constexpr int LARGEST_WIDTH = 480;

/// Even, as colours have half the size.
cv::Size getWorkingSize(const AVFrame& picture) {
    const int width = std::min(picture.width, LARGEST_WIDTH);
    return {width / 2 * 2, picture.height * width / picture.width / 2 * 2};
}

cv::Mat getLuma(const AVFrame& picture) {
    return {picture.height, picture.width, CV_8UC1, picture.data[0], static_cast<std::size_t>(picture.linesize[0])};
}

cv::Mat getChroma(const AVFrame& picture) {
    return {picture.height / 2, picture.width / 2, CV_8UC2, picture.data[1],
            static_cast<std::size_t>(picture.linesize[1])};
}

void keepSnapshot(const AVFrame& picture, const cv::Size& size) {
    cv::Mat luma;
    cv::Mat chroma;
    cv::resize(getLuma(picture), luma, size);
    cv::resize(getChroma(picture), chroma, size / 2);

    const auto snapshot = std::make_shared<CameraPicture>();
    snapshot->width = size.width;
    snapshot->height = size.height;
    snapshot->pixels.resize(static_cast<std::size_t>(size.area()) * 4);
    cv::Mat colours(size, CV_8UC4, snapshot->pixels.data());
    cv::cvtColorTwoPlane(luma, chroma, colours, cv::COLOR_YUV2RGBA_NV12);
    CameraSnapshot::getInstance()->set(snapshot);
}

FaceCascade loadFaces() {
    const engine::Data data = engine::FileUtils::getInstance()->readDataFile("trained.bin");
    return FaceCascade({reinterpret_cast<const char*>(data.getBytes()), static_cast<std::size_t>(data.getSize())});
}

} // namespace

VideoDetecter::VideoDetecter() : m_faces(loadFaces()), m_motion(std::make_unique<MotionSearch>()) {}

VideoDetecter::~VideoDetecter() = default;

void VideoDetecter::setFrame(const AVFrame& picture) {
    const std::lock_guard lock(m_mutex);
    if (!m_waiting)
        m_waiting.reset(av_frame_clone(&picture));
}

void VideoDetecter::forgetPicture() {
    const std::lock_guard lock(m_mutex);
    m_waiting = nullptr;
    CameraSnapshot::getInstance()->set(nullptr);
}

void VideoDetecter::detect() {
    FramePointer picture;
    {
        const std::lock_guard lock(m_mutex);
        picture = std::move(m_waiting);
    }
    if (!picture)
        return;
    const cv::Size size = getWorkingSize(*picture);
    keepSnapshot(*picture, size);

    const auto now = std::chrono::steady_clock::now();
    if (m_alarm.wantsPeople(now)) {
        constexpr int SMALLEST_FACE = 128;
        const GreyPicture grey{picture->data[0], picture->height, picture->width, picture->linesize[0]};
        if (!m_faces.findObjects(grey, SMALLEST_FACE, 1).empty())
            m_alarm.foundPeople(now);
    }
    if (!m_alarm.isOn())
        return;
    cv::Mat blue;
    cv::extractChannel(getChroma(*picture), blue, 0);
    cv::resize(blue, blue, size);
    m_alarm.follow(m_motion->isMoving(blue, m_sensitivity, m_ratio), now);
}
