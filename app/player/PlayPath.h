#pragma once

#include "app/net/LinuxTcpClient.h"
#include "app/net/RelayPage.h"
#include "app/net/account/AccountRecords.h"

#include <atomic>
#include <limits>
#include <memory>
#include <stop_token>
#include <string>
#include <thread>

class EventCustonServerFrame;

/// The way to a camera's live stream: from its address, from a phone camera in the same network, or through the
/// service. When one is closed or falls silent, this finds the next, and tries anew in the end. Main thread only.
class PlayPath {
public:
    /// What it wants of the page.
    class Page {
    public:
        /// Chooses the way anew: `stop`, then `start`.
        virtual void startPlay() = 0;
        virtual void playUrl(const std::string& url) = 0;

    protected:
        ~Page() = default;
    };

    /// The page keeps the camera's record up to date.
    PlayPath(Page& page, const CameraRecord& camera) : m_page(page), m_camera(camera) {}

    /// The first time for a camera at a hub, the page is told to start once more, when it is known whether this device
    /// is near the camera.
    void start();
    /// Ends the stream at its source.
    void stop();
    void update(float seconds);

    /// The stream begins. False when none is expected any more.
    bool takeHeader();
    void takePicture() { m_patience = LONGEST_SILENCE; }
    /// The player can't read the camera's address, or can't go on.
    void tryAgainLater();
    /// The phone can't be reached, or has ended its stream.
    void leaveLocalStream();
    /// The service won't play the camera now.
    void takeRefusal();
    /// Whether it answers another page's request for a stream, or one from before the stream that plays.
    bool isLate(const EventCustonServerFrame& reply) const;
    /// The camera asks for a fresh start.
    void takeRestartSignal();

    /// Nobody wants the stream.
    bool isIdle() const { return m_step == Step::IDLE; }
    /// The service has been asked for the stream, or sends it.
    bool isRelayed() const { return m_step == Step::RELAY_ASKED || m_step == Step::RELAY_PLAYS; }

private:
    enum class Step {
        IDLE,
        PROBING,
        PAUSING, // until the next try
        URL_PLAYS,
        LOCAL_ASKED,
        LOCAL_PLAYS,
        RELAY_WANTED, // until there is a connection
        RELAY_ASKED,
        RELAY_PLAYS,
    };

    static constexpr float LONGEST_SILENCE = 10; // seconds

    void enter(Step step, float patience);
    void endPatience();
    void playLocalStream();
    void playByService();
    bool askForRelay();
    bool sendRelayCommand(RelayCommand command, int* number = nullptr) const;
    void lookForCamera();
    /// Whether this device has left the network from which it looked for the camera.
    bool isElsewhere() const;
    void startProbe();
    void probe(const std::string& host, const std::string& url, const std::stop_token& stop);

    Page& m_page;
    const CameraRecord& m_camera;

    Step m_step = Step::IDLE;
    float m_patience = 0;                                 // seconds that the step may still take
    float m_keepAliveClock = 0;                           // seconds
    bool m_wasRefused = false;                            // since the last stream
    int m_firstRequest = std::numeric_limits<int>::max(); // the number of the first one for the stream
    int m_request = 0;                                    // of the latest

    std::unique_ptr<LinuxTcpClient> m_localStream;
    bool m_isSought = false;
    std::string m_soughtFrom;                // a description of the network
    std::atomic<bool> m_isReachable = false; // without the service
    std::atomic<bool> m_isProbed = false;
    std::jthread m_probe;
};
