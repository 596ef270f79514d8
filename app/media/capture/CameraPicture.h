#pragma once

#include "engine/platform/Host.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

/// A small picture of what the camera sees.
struct CameraPicture {
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> pixels; // RGBA, rows without gaps
};

/// Keeps the latest one, made five times a second while the camera runs. Any thread.
class CameraSnapshot {
public:
    static CameraSnapshot* getInstance() {
        static CameraSnapshot instance;
        return &instance;
    }

    void set(std::shared_ptr<const CameraPicture> picture) {
        {
            const std::lock_guard lock(m_mutex);
            m_picture = std::move(picture);
        }
        engine::Host::wake();
    }
    /// Null while the camera is off.
    std::shared_ptr<const CameraPicture> get() const {
        const std::lock_guard lock(m_mutex);
        return m_picture;
    }

private:
    mutable std::mutex m_mutex;
    std::shared_ptr<const CameraPicture> m_picture;
};
