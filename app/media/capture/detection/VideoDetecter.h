#pragma once

#include "app/media/capture/detection/FaceCascade.h"
#include "app/media/capture/detection/MotionAlarm.h"
#include "app/media/player/MediaPointers.h"

#include <atomic>
#include <memory>
#include <mutex>

class MotionSearch;

/// Looks at the camera's pictures now and then: for movement and people, and to make the `CameraSnapshot`.
class VideoDetecter {
public:
    VideoDetecter();
    ~VideoDetecter();

    /// NV12; kept by reference until the next pass, if none waits. The camera's thread.
    void setFrame(const AVFrame& picture);
    /// One pass. The detection's thread.
    void detect();

    // Main thread

    /// Goes from 1 to 10.
    void setSensitivity(int sensitivity) { m_sensitivity = sensitivity == 0 ? 1 : sensitivity; }
    void setSensitivityRatio(int ratio) { m_ratio = ratio; }
    /// The last one, and its snapshot. Not during a pass.
    void forgetPicture();
    MotionAlarm& getAlarm() { return m_alarm; }

private:
    std::mutex m_mutex;
    FramePointer m_waiting; // guarded by m_mutex

    MotionAlarm m_alarm;
    std::atomic<int> m_sensitivity = 5;
    std::atomic<int> m_ratio = 1;

    // The detection's thread
    const FaceCascade m_faces;
    const std::unique_ptr<MotionSearch> m_motion;
};
