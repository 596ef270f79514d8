#pragma once

#include "app/media/capture/source/CaptureSource.h"
#include "app/media/capture/source/CaptureThread.h"

#include <string>

/// Reads a camera through FFmpeg, or a file over and over. One that is unplugged may come back.
class DeviceSource : public CaptureSource {
public:
    /// `kind` is the name of FFmpeg's input, or null for a file.
    explicit DeviceSource(std::string path, const char* kind = nullptr) : m_path(std::move(path)), m_kind(kind) {}
    ~DeviceSource() override { stop(); }

    void start(const Format& format, const Receiver& receive) override;
    void stop() override { m_thread.stop(); }

private:
    const std::string m_path;
    const char* const m_kind;
    CaptureThread m_thread;
};
