#include "app/home/CameraSettingRows.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/home/CameraRows.h"
#include "app/home/CameraVideoPanel.h"
#include "app/home/DetectionRow.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/ItemSelectListStd.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/SectionHeader.h"
#include "app/ui/widgets/SelectItem.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/ui/ListView.h"

#include <cstdlib>

using namespace engine;

namespace {

constexpr float ROW_HEIGHT = 100;
constexpr int ALWAYS_RECORDING = 2; // the schedule and the storage decide

constexpr char PAL[] = "1";
constexpr char NTSC[] = "2";

bool isOn(const ItemSwitchButtonStd& row) {
    return row.getSwitch()->isSelected();
}

/// Both detections are on until they are switched off.
bool isDetecting(const MYJson::Value& parameters, const char* name) {
    return !parameters.isMember(name) || jsonInt(parameters, name) != 0;
}

} // namespace

CameraSettingRows::CameraSettingRows(BaseLayout& page, ui::ListView& list, const CameraRecord& camera,
                                     const std::function<void()>& onDrivePicked)
    : m_list(list),
      m_camera(camera) {
    const MYJson::Value parameters = stringToObject(camera.parameters);
    addCamera(parameters);
    addDetection(parameters);
    addRecording(page, parameters, onDrivePicked);
    m_sensorType = addList(TextId::ALARM_TYPE, {TextId::PERIMETER, TextId::INTERIOR, TextId::NONE},
                           jsonInt(parameters, "sensor_type"));
}

// Rows

template <class Row>
Row* CameraSettingRows::add(Row* row) {
    m_list.appendItem(row);
    return row;
}

ItemSwitchButtonStd* CameraSettingRows::addSwitch(TextId title, bool value) {
    return add(ItemSwitchButtonStd::create(getLangText(title), value));
}

ItemSelectListStd* CameraSettingRows::addList(TextId title, const std::vector<TextId>& choices, int index) {
    std::vector<std::string> texts;
    for (const TextId choice : choices)
        texts.push_back(getLangText(choice));
    auto* row = add(ItemSelectListStd::create(getLangText(title), texts, index));
    row->addSeparator();
    return row;
}

void CameraSettingRows::addCamera(const MYJson::Value& parameters) {
    m_name = add(ItemPopEditBox::create(getLangText(TextId::CAMERA_NAME), m_camera.name));
    add(ItemPopEditBox::create(getLangText(TextId::IP), m_camera.ipAddress))->setTouchEnabled(false);
    m_live = addSwitch(TextId::CAMERA_SWITCH, jsonInt(parameters, "is_live") != 0);
    m_audio = addSwitch(TextId::AUDIO, jsonInt(parameters, "has_audio") != 0);
    const bool hasTorch = jsonInt(parameters, "use_back_camera") == 1 && jsonInt(parameters, "flash_light") != 0;
    if (hasTorch && !isOwnLineCamera(parameters))
        m_torchMode =
            addList(TextId::TORCH_AT_NIGHT, {TextId::AUTOMATIC, TextId::MANUAL}, jsonInt(parameters, "torch_mode"));
    m_flip = addSwitch(TextId::FLIP_VERTICALLY, jsonInt(parameters, "IsOvertrunCamera") != 0);
}

void CameraSettingRows::addDetection(const MYJson::Value& parameters) {
    const float width = m_list.getContentSize().width;
    add(createSectionHeader(TextId::ALARM_SENSITIVITY));
    m_motion =
        add(DetectionRow::create(width, getLangText(TextId::MOTION_DETECTION), "video-setting-motion-icon.png",
                                 isDetecting(parameters, "motion_detect"), jsonInt(parameters, "motion_sensitivity")));
    m_sound =
        add(DetectionRow::create(width, getLangText(TextId::SOUND_DETECTION), "video-setting-sound-icon.png",
                                 isDetecting(parameters, "sound_detect"), jsonInt(parameters, "sound_sensitivity")));
    m_alarmMode = addList(TextId::MOTION_ALERT,
                          {TextId::NONE, TextId::MOTION, TextId::SOUND, TextId::MOTION_AND_SOUND, TextId::PEOPLE},
                          jsonInt(parameters, "alarm_mode"));
}

void CameraSettingRows::addRecording(BaseLayout& page, const MYJson::Value& parameters,
                                     const std::function<void()>& onDrivePicked) {
    add(createSectionHeader(TextId::CAMERA_RECORDING));
    add(createScheduleRow(page, m_camera.id));
    const auto places =
        isOwnLineCamera(parameters) ? CameraStorageRows::Places::ANYWHERE : CameraStorageRows::Places::CLOUD;
    m_storage = add(CameraStorageRows::create(page, m_camera, places, onDrivePicked));
    m_video = add(CameraVideoPanel::create(m_list, parameters));
}

void CameraSettingRows::addVideoStandard() {
    m_videoStandard = add(UIEditCellButton::createValueCell({m_list.getContentSize().width, ROW_HEIGHT},
                                                            getLangText(TextId::VIDEO_STANDARD)));
    m_videoStandard->setOptions({{PAL, getLangText(TextId::PAL)}, {NTSC, getLangText(TextId::NTSC)}});
    const bool isPal = jsonInt(stringToObject(m_camera.parameters), "ntsc_pal") == 1;
    m_videoStandard->selectOptionByKey(isPal ? PAL : NTSC);
}

// Values

const std::string& CameraSettingRows::getName() const {
    return m_name->getValue();
}

void CameraSettingRows::writeTo(MYJson::Value& parameters) const {
    parameters["is_live"] = isOn(*m_live) ? 1 : 0;
    parameters["has_audio"] = isOn(*m_audio) ? 1 : 0;
    parameters["torch_mode"] = m_torchMode ? m_torchMode->getSelectedIndex() : 0;
    parameters["IsOvertrunCamera"] = isOn(*m_flip);
    parameters["motion_detect"] = m_motion->isOn() ? 1 : 0;
    parameters["motion_sensitivity"] = m_motion->getSensitivity();
    parameters["sound_detect"] = m_sound->isOn() ? 1 : 0;
    parameters["sound_sensitivity"] = m_sound->getSensitivity();
    parameters["alarm_mode"] = m_alarmMode->getSelectedIndex();
    parameters["sensor_type"] = m_sensorType->getSelectedIndex();
    parameters["recording"] = ALWAYS_RECORDING;
    if (m_videoStandard)
        parameters["ntsc_pal"] = std::atoi(m_videoStandard->getSelectedOption().first.c_str());
    m_storage->writeTo(parameters);
    m_video->writeTo(parameters);
}
