#pragma once

namespace engine {

/// Makes the engine's frames out of the host's ticks. Main thread only.
class DirectorCaller {
public:
    /// Made on first use.
    static DirectorCaller* sharedDirectorCaller();
    /// Stops the ticks. The next use makes a fresh object.
    static void destroy();

    /// Starts the ticks, or starts them anew, at the present interval.
    void startMainLoop();
    void stopMainLoop();
    /// Takes an interval in seconds and starts the ticks at it.
    void setAnimationInterval(double seconds);

    /// In refreshes of a display with 60 a second.
    int getInterval() const { return m_interval; }

private:
    DirectorCaller() = default;

    /// One tick: a frame.
    static void doCaller();

    int m_interval = 1;
};

} // namespace engine
