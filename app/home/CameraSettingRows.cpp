#include "app/home/CameraSettingRows.h"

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

} // namespace

CameraSettingRows::CameraSettingRows(BaseLayout& page, ui::ListView& list, const CameraRecord& camera,
                                     const std::function<void()>& onDrivePicked, const StorageChoice& storage)
    : m_list(list),
      m_camera(camera) {
    addCamera();
    addDetection();
    addRecording(page, onDrivePicked, storage);
    m_sensorType =
        addList(TextId::ALARM_TYPE, {TextId::PERIMETER, TextId::INTERIOR, TextId::NONE}, camera.parameters.sensorType);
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

void CameraSettingRows::addCamera() {
    const CameraParameters& parameters = m_camera.parameters;
    m_name = add(ItemPopEditBox::create(getLangText(TextId::CAMERA_NAME), m_camera.name));
    add(ItemPopEditBox::create(getLangText(TextId::IP), m_camera.ipAddress))->setTouchEnabled(false);
    m_live = addSwitch(TextId::CAMERA_SWITCH, parameters.isLive);
    m_audio = addSwitch(TextId::AUDIO, parameters.hasAudio);
    if (m_camera.getKind().isThisProgram && parameters.usesBackCamera && parameters.hasTorch)
        m_torchMode = addList(TextId::TORCH_AT_NIGHT, {TextId::AUTOMATIC, TextId::MANUAL}, parameters.torchMode);
    m_flip = addSwitch(TextId::FLIP_VERTICALLY, parameters.isFlipped);
}

void CameraSettingRows::addDetection() {
    const CameraParameters& parameters = m_camera.parameters;
    const float width = m_list.getContentSize().width;
    add(createSectionHeader(TextId::ALARM_SENSITIVITY));
    m_motion = add(DetectionRow::create(width, getLangText(TextId::MOTION_DETECTION), "video-setting-motion-icon.png",
                                        parameters.detectsMotion, parameters.motionSensitivity));
    m_sound = add(DetectionRow::create(width, getLangText(TextId::SOUND_DETECTION), "video-setting-sound-icon.png",
                                       parameters.detectsSound, parameters.soundSensitivity));
    m_alarmMode = addList(TextId::MOTION_ALERT,
                          {TextId::NONE, TextId::MOTION, TextId::SOUND, TextId::MOTION_AND_SOUND, TextId::PEOPLE},
                          parameters.alarmMode);
}

void CameraSettingRows::addRecording(BaseLayout& page, const std::function<void()>& onDrivePicked,
                                     const StorageChoice& storage) {
    add(createSectionHeader(TextId::CAMERA_RECORDING));
    add(createScheduleRow(page, m_camera.id));
    const auto places =
        m_camera.getKind().hasStorage ? CameraStorageRows::Places::ANYWHERE : CameraStorageRows::Places::CLOUD;
    m_storage = add(CameraStorageRows::create(page, m_camera, places, onDrivePicked, storage));
    m_video = add(CameraVideoPanel::create(m_list, m_camera.parameters));
}

void CameraSettingRows::addVideoStandard() {
    m_videoStandard = add(UIEditCellButton::createValueCell({m_list.getContentSize().width, ROW_HEIGHT},
                                                            getLangText(TextId::VIDEO_STANDARD)));
    m_videoStandard->setOptions({{PAL, getLangText(TextId::PAL)}, {NTSC, getLangText(TextId::NTSC)}});
    const bool isPal = m_camera.parameters.videoStandard == 1;
    m_videoStandard->selectOptionByKey(isPal ? PAL : NTSC);
}

// Values

const std::string& CameraSettingRows::getName() const {
    return m_name->getValue();
}

void CameraSettingRows::writeTo(CameraParameters& parameters) const {
    parameters.isLive = isOn(*m_live);
    parameters.hasAudio = isOn(*m_audio);
    parameters.torchMode = m_torchMode ? m_torchMode->getSelectedIndex() : parameters.torchMode.get();
    parameters.isFlipped = isOn(*m_flip);
    parameters.detectsMotion = m_motion->isOn();
    parameters.motionSensitivity = m_motion->getSensitivity();
    parameters.detectsSound = m_sound->isOn();
    parameters.soundSensitivity = m_sound->getSensitivity();
    parameters.alarmMode = m_alarmMode->getSelectedIndex();
    parameters.sensorType = m_sensorType->getSelectedIndex();
    parameters.recordingMode = ALWAYS_RECORDING;
    if (m_videoStandard)
        parameters.videoStandard = std::atoi(m_videoStandard->getSelectedOption().first.c_str());
    m_storage->writeTo(parameters);
    m_video->writeTo(parameters);
}
