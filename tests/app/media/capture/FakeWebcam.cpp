#include "tests/app/media/capture/FakeWebcam.h"

#include <linux/videodev2.h>
#include <sys/ioctl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstdarg>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <utility>

namespace {

constexpr std::uint32_t BUFFERS = 4;
constexpr int RATE = 30; // pictures a second

std::atomic<int> width = 0; // 0: unplugged
std::atomic<int> height = 0;
std::atomic<bool> isSilent = false;
std::atomic<std::uint32_t> picture = 0;

std::uint32_t getPictureSize() {
    return static_cast<std::uint32_t>(width * height * 2);
}

/// 0, or the error.
int answer(int file, unsigned long request, void* argument) {
    const auto w = static_cast<std::uint32_t>(width);
    const auto h = static_cast<std::uint32_t>(height);
    if (w == 0)
        return ENODEV;
    switch (request) {
    case VIDIOC_QUERYCAP: {
        auto& capability = *static_cast<v4l2_capability*>(argument);
        capability.device_caps = V4L2_CAP_VIDEO_CAPTURE | V4L2_CAP_STREAMING;
        capability.capabilities = capability.device_caps | V4L2_CAP_DEVICE_CAPS;
        return ::pread(file, capability.bus_info, sizeof capability.bus_info - 1, 0) < 0 ? errno : 0;
    }
    case VIDIOC_G_INPUT:
        *static_cast<int*>(argument) = 0;
        return 0;
    case VIDIOC_ENUMINPUT:
    case VIDIOC_S_INPUT:
    case VIDIOC_QBUF:
    case VIDIOC_STREAMOFF:
        return 0;
    case VIDIOC_ENUM_FMT: {
        auto& format = *static_cast<v4l2_fmtdesc*>(argument);
        format.pixelformat = V4L2_PIX_FMT_YUYV;
        return format.index == 0 ? 0 : EINVAL;
    }
    case VIDIOC_ENUM_FRAMESIZES: {
        auto& size = *static_cast<v4l2_frmsizeenum*>(argument);
        size.type = V4L2_FRMSIZE_TYPE_DISCRETE;
        size.discrete = {w, h};
        return size.index == 0 ? 0 : EINVAL;
    }
    case VIDIOC_ENUM_FRAMEINTERVALS: {
        auto& interval = *static_cast<v4l2_frmivalenum*>(argument);
        interval.type = V4L2_FRMIVAL_TYPE_DISCRETE;
        interval.discrete = {1, RATE};
        return interval.index == 0 ? 0 : EINVAL;
    }
    case VIDIOC_G_FMT:
    case VIDIOC_S_FMT: {
        auto& format = static_cast<v4l2_format*>(argument)->fmt.pix;
        format.width = w;
        format.height = h;
        format.pixelformat = V4L2_PIX_FMT_YUYV;
        format.sizeimage = getPictureSize();
        return 0;
    }
    case VIDIOC_G_PARM:
    case VIDIOC_S_PARM: {
        auto& capture = static_cast<v4l2_streamparm*>(argument)->parm.capture;
        capture.capability = V4L2_CAP_TIMEPERFRAME;
        capture.timeperframe = {1, RATE};
        return 0;
    }
    case VIDIOC_REQBUFS:
        static_cast<v4l2_requestbuffers*>(argument)->count = BUFFERS;
        return 0;
    case VIDIOC_QUERYBUF: {
        auto& buffer = *static_cast<v4l2_buffer*>(argument);
        buffer.length = getPictureSize();
        buffer.m.offset = 0; // all look alike
        return 0;
    }
    case VIDIOC_STREAMON:
        isSilent = false;
        return 0;
    case VIDIOC_DQBUF: {
        using Clock = std::chrono::steady_clock;
        static Clock::time_point next;
        if (isSilent || Clock::now() < next)
            return EAGAIN;
        next = Clock::now() + std::chrono::seconds(1) / RATE;
        auto& buffer = *static_cast<v4l2_buffer*>(argument);
        buffer.index = picture++ % BUFFERS;
        buffer.bytesused = getPictureSize();
        return 0;
    }
    default:
        return EINVAL;
    }
}

} // namespace

/// In place of the system's own, also for FFmpeg.
extern "C" int ioctl(int file, unsigned long request, ...) noexcept {
    std::va_list arguments;
    va_start(arguments, request);
    void* const argument = va_arg(arguments, void*);
    va_end(arguments);
    if (_IOC_TYPE(request) != 'V')
        return static_cast<int>(::syscall(SYS_ioctl, file, request, argument));
    errno = answer(file, request, argument);
    return errno == 0 ? 0 : -1;
}

FakeWebcam::FakeWebcam(std::string path, int wide, int high) : m_path(std::move(path)) {
    width = wide;
    height = high;
    std::filesystem::create_directories(std::filesystem::path(m_path).parent_path());
    std::ofstream(m_path).close();
    std::filesystem::resize_file(m_path, getPictureSize()); // which is mapped as the driver's memory would be
}

FakeWebcam::~FakeWebcam() {
    std::filesystem::remove(m_path);
    width = 0;
}

void FakeWebcam::fallSilent() {
    isSilent = true;
}
