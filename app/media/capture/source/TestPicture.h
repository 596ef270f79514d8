#pragma once

#include "app/media/capture/source/CaptureSource.h"
#include "app/media/capture/source/CaptureThread.h"

/// Colour bars over a grey strip, on which something moves: for machines without a camera. As no colour moves, it
/// raises no alarm.
class TestPicture : public CaptureSource {
public:
    ~TestPicture() override { stop(); }

    void start(const Format& format, const Receiver& receive) override;
    void stop() override { m_thread.stop(); }

private:
    CaptureThread m_thread;
};
