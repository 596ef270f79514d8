#include "app/phonecam/CameraSettings.h"

#include "app/foundation/NativeProxy.h"
#include "app/media/capture/CameraControllerLinux.h"
#include "app/net/CameraData.h"
#include "tests/support/FakeSound.h"
#include "tests/support/TemporaryHome.h"

namespace {

class Camera final : public CameraControllerLinux {
public:
    Camera()
        : CameraControllerLinux([] { return std::vector<CameraDevice>(); },
                                std::make_unique<AudioController>(CAACEncoder::Framing::RAW,
                                                                  std::make_unique<FakeInput>(),
                                                                  std::make_unique<FakeOutput>())) {}

    void turnOnVideoDetection() override { seesMovement = true; }
    void turnOffVideoDetection() override { seesMovement = false; }
    void turnOnAudioDetection() override { hearsNoise = true; }
    void turnOffAudioDetection() override { hearsNoise = false; }
    void torchInNight(bool isOn) override { lightsTheDark = isOn; }

    bool seesMovement = false;
    bool hearsNoise = false;
    bool lightsTheDark = false;
};

TEST(CameraSettings, TheAlarmModeSaysWhatIsWatchedFor) {
    const TemporaryHome home;
    const struct {
        int mode;
        bool movement;
        bool noise;
    } cases[] = {{ALARM_BY_BOTH, true, true},    {0, false, false},
                 {ALARM_BY_MOTION, true, false}, {ALARM_BY_SOUND, false, true},
                 {ALARM_BY_PEOPLE, true, false}, {5, false, false}};
    Camera camera;
    for (const auto& [mode, movement, noise] : cases) {
        CameraParameters parameters;
        parameters.alarmMode = mode;
        applyCameraParameters(parameters, camera);
        EXPECT_EQ(camera.seesMovement, movement) << mode;
        EXPECT_EQ(camera.hearsNoise, noise) << mode;
    }
    applyCameraParameters(CameraParameters(), camera);
    EXPECT_FALSE(camera.seesMovement || camera.hearsNoise) << "nothing chosen";
}

TEST(CameraSettings, OnlyTheBackCamerasLightGoesOnByItself) {
    const TemporaryHome home;
    struct : NativeProxy {
        bool isTorchAvailable() override { return true; }
    } machine;
    NativeProxy::setInstance(&machine);
    Camera camera;
    for (const bool isBack : {true, false}) {
        for (const int mode : {0, 1}) {
            CameraParameters parameters;
            parameters.usesBackCamera = isBack;
            parameters.torchMode = mode;
            applyCameraParameters(parameters, camera);
            EXPECT_EQ(camera.lightsTheDark, isBack && mode == 0) << isBack << mode;
        }
    }
    NativeProxy::setInstance(nullptr);
}

} // namespace
