#pragma once

#include "app/foundation/sound/SoundPlayer.h"
#include "app/shell/platform/CallScreen.h"

/// What a Linux machine does for a call without a desktop: the ring, and a bar over the program's own screens,
/// whichever comes. Main thread only.
class CallScreenLinux : public CallScreen {
public:
    explicit CallScreenLinux(std::unique_ptr<AudioOutput> output = AudioOutput::create("Brindlemar Doorbell"));
    ~CallScreenLinux() override;

    void showIncomingCall(const std::string& caller, const std::string& place, int cameraId) override;
    void hide() override;

private:
    void removeBar();

    SoundPlayer m_sound;
    bool m_isRinging = false;
};
