#include "app/media/capture/source/CameraDevices.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/media/capture/source/DeviceSource.h"
#include "app/media/capture/source/TestPicture.h"

#include <algorithm>
#include <cmath>
#include <fcntl.h>
#include <filesystem>
#include <linux/videodev2.h>
#include <sys/ioctl.h>
#include <unistd.h>

namespace {

using Mode = CameraDevice::Mode;

/// Asks the driver what a camera can do.
class DeviceQuery {
public:
    explicit DeviceQuery(const std::string& path) : m_file(::open(path.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC)) {}
    ~DeviceQuery() {
        if (m_file >= 0)
            ::close(m_file);
    }
    DeviceQuery(const DeviceQuery&) = delete;
    DeviceQuery& operator=(const DeviceQuery&) = delete;

    /// A camera has further devices that give no pictures.
    bool isCamera() const {
        v4l2_capability capability{};
        return ask(VIDIOC_QUERYCAP, capability) && capability.device_caps & V4L2_CAP_VIDEO_CAPTURE;
    }

    std::string getPort() const {
        v4l2_capability capability{};
        return ask(VIDIOC_QUERYCAP, capability) ? reinterpret_cast<const char*>(capability.bus_info) : "";
    }

    CameraDevice::Side getSide() const {
        v4l2_control control{};
        control.id = V4L2_CID_CAMERA_ORIENTATION;
        if (!ask(VIDIOC_G_CTRL, control))
            return CameraDevice::Side::UNKNOWN;
        switch (control.value) {
        case V4L2_CAMERA_ORIENTATION_FRONT:
            return CameraDevice::Side::FRONT;
        case V4L2_CAMERA_ORIENTATION_BACK:
            return CameraDevice::Side::BACK;
        default:
            return CameraDevice::Side::UNKNOWN;
        }
    }

    std::vector<Mode> getModes() const {
        std::vector<Mode> modes;
        v4l2_fmtdesc format{};
        format.type = V4L2_BUF_TYPE_VIDEO_CAPTURE;
        for (; ask(VIDIOC_ENUM_FMT, format); ++format.index)
            for (const auto& [name, width, height] : CAMERA_SIZES)
                if (hasSize(format.pixelformat, width, height))
                    addModes(modes, format.pixelformat, width, height);
        return modes;
    }

private:
    template <typename Answer>
    bool ask(unsigned long request, Answer& answer) const {
        return m_file >= 0 && ioctl(m_file, request, &answer) >= 0;
    }

    bool hasSize(std::uint32_t pixelFormat, int width, int height) const {
        const auto w = static_cast<std::uint32_t>(width);
        const auto h = static_cast<std::uint32_t>(height);
        v4l2_frmsizeenum size{};
        size.pixel_format = pixelFormat;
        for (; ask(VIDIOC_ENUM_FRAMESIZES, size); ++size.index) {
            if (size.type == V4L2_FRMSIZE_TYPE_DISCRETE) {
                if (size.discrete.width == w && size.discrete.height == h)
                    return true;
                continue;
            }
            const v4l2_frmsize_stepwise& range = size.stepwise;
            return w >= range.min_width && w <= range.max_width && h >= range.min_height && h <= range.max_height;
        }
        return false;
    }

    void addModes(std::vector<Mode>& modes, std::uint32_t pixelFormat, int width, int height) const {
        const auto getRate = [](const v4l2_fract& interval) {
            return interval.numerator == 0 ? 0 : double(interval.denominator) / interval.numerator;
        };
        Mode mode{width, height, 1, 30, pixelFormat == V4L2_PIX_FMT_MJPEG}; // for drivers that don't tell
        v4l2_frmivalenum interval{};
        interval.pixel_format = pixelFormat;
        interval.width = static_cast<std::uint32_t>(width);
        interval.height = static_cast<std::uint32_t>(height);
        for (; ask(VIDIOC_ENUM_FRAMEINTERVALS, interval); ++interval.index) {
            const bool isSingle = interval.type == V4L2_FRMIVAL_TYPE_DISCRETE;
            mode.slowest = getRate(isSingle ? interval.discrete : interval.stepwise.max);
            mode.fastest = getRate(isSingle ? interval.discrete : interval.stepwise.min);
            modes.push_back(mode);
            if (!isSingle)
                return;
        }
        if (interval.index == 0)
            modes.push_back(mode);
    }

    const int m_file;
};

int chooseRate(const Mode& mode, int wanted) {
    return std::max(1, static_cast<int>(std::lround(std::clamp<double>(wanted, mode.slowest, mode.fastest))));
}

} // namespace

bool CameraDevice::canShow(int width, int height) const {
    return std::ranges::any_of(modes, [&](const Mode& mode) { return mode.width == width && mode.height == height; });
}

CaptureSource::Format CameraDevice::adapt(CaptureSource::Format format) const {
    if (!canShow(format.width, format.height) && !modes.empty()) {
        const auto rankSize = [limit = format.width](const Mode& mode) {
            return std::pair(mode.width > limit, std::abs(mode.width - limit));
        };
        const Mode& nearest = *std::ranges::min_element(modes, {}, rankSize);
        format.width = nearest.width;
        format.height = nearest.height;
    }
    const int wanted = format.frameRate;
    const auto rank = [wanted](int rate) { return std::pair(std::abs(rate - wanted), rate); };
    bool isFirst = true;
    for (const Mode& mode : modes) {
        if (mode.width != format.width || mode.height != format.height)
            continue;
        const int rate = chooseRate(mode, wanted);
        if (isFirst || rank(rate) < rank(format.frameRate)) {
            format.frameRate = rate;
            format.isJpeg = mode.isJpeg;
        }
        isFirst = false;
    }
    return format;
}

std::unique_ptr<CaptureSource> CameraDevice::open() const {
    if (path.empty())
        return std::make_unique<TestPicture>();
    return std::make_unique<DeviceSource>(path, "video4linux2");
}

std::vector<CameraDevice> findCameraDevices(const std::string& folder) {
    std::vector<std::string> paths;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (entry.path().filename().string().starts_with("video"))
            paths.push_back(entry.path());
    // "video2" before "video10"
    std::ranges::sort(paths, {}, [](const std::string& path) { return std::pair(path.size(), path); });

    std::vector<CameraDevice> devices;
    for (const std::string& path : paths) {
        const DeviceQuery query(path);
        if (query.isCamera())
            devices.push_back({path, query.getPort(), query.getSide(), query.getModes()});
    }
    std::erase_if(devices, [](const CameraDevice& device) { return device.modes.empty(); });
    // A webcam that was plugged in while the machine ran gets another number at its next start, but not another port.
    std::ranges::stable_sort(devices, {}, [](const CameraDevice& device) {
        return std::pair(device.port.size(), device.port); // port 2 before port 10
    });
    const bool isServicePlayed = GatewayHost.starts_with("127."); // a real one would record what is no camera's
    if (devices.empty() && isServicePlayed) {
        CameraDevice& testPicture = devices.emplace_back();
        for (const auto& [name, width, height] : CAMERA_SIZES)
            testPicture.modes.push_back({width, height, 1, 30});
    }
    return devices;
}
