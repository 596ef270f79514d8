#pragma once

#include "app/foundation/LangText.h"
#include "app/media/player/PlayerPage.h"
#include "app/net/AccountData.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/RelayPage.h"
#include "app/player/ClipRecorder.h"
#include "app/player/PlayPath.h"
#include "app/player/RecordingPlayback.h"
#include "app/player/StreamIntake.h"
#include "app/player/TouchLayout.h"
#include "app/player/timeline/RecordingNavigation.h"
#include "app/ui/BaseLayout.h"

#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace Json {
class Value;
}

namespace engine {
struct Acceleration;
}

namespace engine::ui {
class Button;
class Text;
} // namespace engine::ui

class PictureZoom;
class SGTime;
class TalkBack;
class VideoControls;
class VideoPlayer;
class VideoSpeedPlay;

/// Plays the live picture and sound of a camera, and what it recorded. Main thread only, unless noted.
///
/// It is laid out for a screen on its side and turned clockwise, so that its points begin in the upper left corner of
/// an upright screen and run down first. What must stand upright there is turned back.
class VideoPlayView : public BaseLayout,
                      public ovq::EventCustomDelegate,
                      private RelayPage,
                      private PlayerPage,
                      private PlayPath::Page,
                      private RecordingPlayback::Page,
                      private RecordingNavigation::Page {
public:
    /// Somebody who answers the door-bell only wants to see, hear and talk to who is there, and to hang up.
    enum class Occasion { VISIT, DOORBELL_CALL };

    static VideoPlayView* create(const engine::Size& size, const AccountData::CameraRecord& camera, Occasion occasion);
    /// Begins with what was recorded from a moment on, in milliseconds since 1970.
    static VideoPlayView* createForRecording(const engine::Size& size, const AccountData::CameraRecord& camera,
                                             std::int64_t moment);

    VideoPlayView();
    ~VideoPlayView() override;

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;
    void onBack() override;
    void backView() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    /// How the device is held, as the sensor tells it.
    enum class Orientation { LEFT_SIDE_DOWN = 1, RIGHT_SIDE_DOWN = 2, UPSIDE_DOWN = 3, UPRIGHT = 4 };

    bool init(const engine::Size& size, const AccountData::CameraRecord& camera, Occasion occasion);
    using BaseLayout::init;
    void createStage();
    void createPictureLabel();
    void createControls();
    void createCallButtons();
    void createTouchLayout();
    /// As the camera hangs.
    void turnPictures();

    // Layouts

    void showUpright();
    void showFullScreen();
    /// For a device that doesn't know how it is held.
    void turnToFullScreen();
    void turnBack();
    /// The same with a key of the desktop.
    void followFullScreenKey();
    void onAcceleration(const engine::Acceleration& acceleration);
    void followOrientation(float seconds);

    // Playing

    /// Unless the camera is off, and the user wants to leave it so.
    void playIfOn();
    void startPlay() override;
    void playUrl(const std::string& url) override;
    void play(const std::string& url);
    void stopPlay();
    void stopPlay(TextId reason);
    void stopPlayer();
    bool isLive() const { return !m_recordings || m_recordings->isLive(); }
    void onPicture(double time);
    void advanceClock(double pictureTime);
    void showTime();
    /// A text of the language in place of the picture; 0 for none.
    void setStatusText(std::optional<TextId> text) override;
    void setBusy(bool busy) override;

    // Buttons

    void openSettings();
    void openEvents();
    void toggleSound();
    void toggleCamera();
    /// Somebody may have changed the camera's settings since the page opened.
    void updateCamera();
    void stopWaiting() override;
    void toggleTalk();
    void endTalk();
    /// Moves a camera that can be moved.
    void sendPtzCommand(TouchLayout::Direction direction);
    void showMessage(TextId text) override;
    void showConfirm(TextId question, const std::function<void()>& onOk);

    // Recording to the user's videos

    void toggleRecording();
    void startRecord();
    /// Tells why nothing was recorded; what was, the album tells.
    void stopRecord();
    /// What a control does only while nothing is recorded: otherwise it asks whether to stop that.
    std::function<void(engine::Ref*)> unlessRecording(void (VideoPlayView::*action)());
    bool askWhileRecording();

    // Replies

    void onCameraSwitched(const Json::Value& reply);
    void onCameraChanged(const Json::Value& camera);
    /// Takes in what the page has missed while the connection was away.
    void onSignedInAgain();
    void setCameraOn(bool on);
    void onTalkReply(const Json::Value& reply);
    void onRelayReply(const Json::Value& reply);
    void onRelaySignal(const Json::Value& notice);
    /// Or for none in particular.
    bool isForThisCamera(const Json::Value& message) const;
    void onMedia(const std::string& body);

    // RecordingPlayback::Page

    void playRecordedStream(std::shared_ptr<const StreamHeader> header) override;
    void showRecordedPictures(std::shared_ptr<const StreamHeader> header) override;
    void stopRecordedStream() override;
    void onRecordingsEnded() override { m_recordings->onRecordingsEnded(); }

    // RecordingNavigation::Page

    void leaveLive() override;
    void goLive() override;
    void showMoment(std::int64_t moment) override;
    void showPopup(engine::Node* popup) override;
    bool useControls() override;

    // RelayPage

    int getCameraId() const override { return m_camera.id; }
    void expectStream() override;
    void decryptStreamData(std::string_view data, StreamData kind) override { m_intake.receive(data, kind); }
    void onStreamHeader(const std::string& bytes) override;
    void resumePlayByService() override { m_path.leaveLocalStream(); }

    // PlayerPage, on the player's thread

    std::shared_ptr<const StreamHeader> getStreamHeader() override { return m_header; }
    std::optional<StreamFrame> popStreamFrame(const std::stop_token& stop) override { return m_intake.pop(stop); }
    bool isSoundOn() override { return m_isSoundOn; }
    void onPlayerReadEnded() override { m_hasReadEnded = true; }
    void onPlayerStreams(const PlayedStream& video, const PlayedStream* audio) override {
        m_recorder.takeStreams(video, audio);
    }
    void onPlayerPacket(const AVPacket& packet) override { m_recorder.takePacket(packet); }

    AccountData::CameraRecord m_camera;
    bool m_isCameraOn = true;     // always, but for cameras with a switch
    std::string m_switchRequest;  // what the camera was asked, while the user waits for its answer
    int m_switchNumber = 0;       // the least that the service's answer can have
    bool m_isSwitchingOn = false; // by that
    std::string m_listedCamera;   // as the account knew it when `m_camera` was brought up to date

    StreamIntake m_intake;
    std::shared_ptr<const StreamHeader> m_header; // of the relayed stream; changes only while nothing plays
    std::atomic<bool> m_isPlaying = false;
    std::atomic<bool> m_hasReadEnded = false;
    std::atomic<bool> m_isSoundOn = false;
    ClipRecorder m_recorder;
    float m_sincePicture = 0; // seconds

    std::unique_ptr<SGTime> m_clock;            // when the picture was taken
    std::optional<std::uint32_t> m_shownSecond; // of the camera's clock

    bool m_isFullScreen = false;
    bool m_isWindowTurned = false;
    Orientation m_orientation = Orientation::UPRIGHT;
    Orientation m_nextOrientation = Orientation::UPRIGHT;
    float m_orientationDelay = 0; // seconds

    // Children
    engine::ui::Layout* m_stage = nullptr; // the picture and what is said about it
    engine::ui::Text* m_statusText = nullptr;
    engine::ui::Layout* m_pictureLabel = nullptr; // over a picture that isn't followed by others
    VideoPlayer* m_player = nullptr;
    engine::ui::Button* m_hangupButton = nullptr; // only in a call

    std::unique_ptr<PictureZoom> m_zoom;
    float m_shownScale = 1; // of the picture
    std::unique_ptr<TalkBack> m_talk;
    std::unique_ptr<VideoControls> m_controls; // none in a call
    PlayPath m_path{*this, m_camera};
    bool m_isWatchedByOthers = false; // as the last try to play has shown

    std::unique_ptr<VideoSpeedPlay> m_speedPlay;
    RecordingPlayback m_playback{*this, m_intake};
    std::unique_ptr<RecordingNavigation> m_recordings; // none in a call
    std::optional<std::int64_t> m_firstMoment;         // to begin with, when it's a recorded one
};
