#pragma once

#include "app/addcamera/AddedCamera.h"
#include "app/addcamera/WizardPage.h"

/// Checks a camera that was just added: whether the service receives anything from it, and whether it reports what
/// moves. Each step can be skipped. Main thread only.
class TestCameraView : public WizardPage {
public:
    static TestCameraView* create(engine::Size size, const AddedCamera& camera);

    void onExit() override;
    void onBack() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void onNext() override;

private:
    enum class Step { REMOTE_TEST, ALARM_TRIGGER, ALARM_TEST };

    void showRemoteTest();
    void showAlarmTrigger();
    void showAlarmTest();
    void startTest(Step step, TextId title, TextId text, const std::function<void()>& onTimeout);
    void stopTest();
    void askForRecordings() const;

    AddedCamera m_camera;
    Step m_step = Step::REMOTE_TEST;
    bool m_isTesting = false;
};
