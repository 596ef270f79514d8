#include "app/addcamera/OwnCameraForm.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/CameraData.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/ItemSelectListStd.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/ui/widgets/UITemplateLayout.h"

#include <algorithm>
#include <array>

using namespace engine;

namespace {

constexpr int HIGHEST_LEVEL = 2;

/// "X1-2203" of "X1-2203-00417".
std::string suggestName(const std::string& serialNumber) {
    const std::vector<std::string> parts = splitString(serialNumber, "-");
    return parts.size() > 2 ? parts[0] + "-" + parts[1] : std::string();
}

std::string describeLevel(int level) {
    constexpr std::array TEXTS = {TextId::LOW_LEVEL_DATA_USE, TextId::MEDIUM_LEVEL_DATA_USE,
                                  TextId::HIGH_LEVEL_DATA_USE};
    return getLangText(TEXTS.at(static_cast<std::size_t>(std::clamp(level, 0, HIGHEST_LEVEL))));
}

} // namespace

OwnCameraForm* OwnCameraForm::create(float width, const LanDevice& camera) {
    auto form = makeRef<OwnCameraForm>();
    if (!form->init())
        return nullptr;
    form->setContentSize({width, 0});
    form->load(camera);
    return form.autorelease();
}

void OwnCameraForm::load(const LanDevice& camera) {
    m_address = camera.address;
    m_name = ItemPopEditBox::create(getLangText(TextId::CAMERA_NAME), suggestName(camera.serialNumber));
    addChild(m_name);
    auto* address = ItemPopEditBox::create(getLangText(TextId::IP), camera.address);
    address->setTouchEnabled(false);
    addChild(address);
    m_alarmType = ItemSelectListStd::create(
        getLangText(TextId::ALARM_TYPE),
        {getLangText(TextId::PERIMETER), getLangText(TextId::INTERIOR), getLangText(TextId::NONE)}, 0);
    addChild(m_alarmType);
    addVideoLevel();
    layoutChildrenVertically(this);
}

void OwnCameraForm::addVideoLevel() {
    auto* video =
        UIEditCellButton::createInputCell({m_contentSize.width, 90}, getLangText(TextId::VIDEO_AND_BANDWIDTH));
    video->setValue(getLangText(TextId::AUTOMATIC));
    video->setEnabled(false);
    addChild(video);

    auto* note = UITemplateLayout::create();
    note->loadSmallLeftText({m_contentSize.width, SmallFontSize}, describeLevel(HIGHEST_LEVEL));
    m_videoLevel = ItemSelectListStd::create(
        getLangText(TextId::LEVEL), {getLangText(TextId::LOW), getLangText(TextId::MEDIUM), getLangText(TextId::HIGH)},
        HIGHEST_LEVEL, [this, note](Ref*) { note->setLeftText(describeLevel(getVideoLevel())); });
    addChild(m_videoLevel);
    addChild(note);
    addChild(createLayoutWithSize({m_contentSize.width, 10}));
    addChild(UITemplateLayout::createSeparator(m_contentSize.width));
}

const std::string& OwnCameraForm::getCameraName() const {
    return m_name->getValue();
}

int OwnCameraForm::getVideoLevel() const {
    return m_videoLevel->getSelectedIndex();
}

void OwnCameraForm::writeTo(MYJson::Value& settings) const {
    settings["name"] = getCameraName();
    CameraParameters parameters;
    parameters.isLive = true;
    parameters.hasAudio = true;
    parameters.motionSensitivity = 5;
    parameters.soundSensitivity = 5;
    parameters.detectsMotion = true;
    parameters.detectsSound = true;
    parameters.alarmMode = ALARM_BY_BOTH;
    parameters.sensorType = m_alarmType->getSelectedIndex();
    parameters.writeTo(settings);
}
