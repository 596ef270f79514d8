#include "app/home/CameraInfoRows.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/home/CameraRows.h"
#include "app/net/VideoAddress.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/widgets/BGTextLayout.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/SectionHeader.h"
#include "app/ui/widgets/SelectItem.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr int DEFAULT_SNAPSHOT_PORT = 80;

constexpr float ROW_HEIGHT = 100;
constexpr float BUTTON_HEIGHT = 80;

constexpr const char* PROTOCOLS[] = {"rtsp", "http", "https"}; // their keys are 1, 2 and 3

int getKey(const UIEditCellButton& row) {
    return textToInt(row.getSelectedOption().first);
}

} // namespace

CameraInfoRows* CameraInfoRows::create(BaseLayout& page, const CameraRecord& camera,
                                       const std::vector<CameraHubEntry>& hubs, const Actions& actions) {
    auto rows = makeRef<CameraInfoRows>();
    if (!rows->init())
        return nullptr;
    rows->setContentSize({page.getContentSize().width, 0});
    rows->m_camera = camera;
    rows->load(page, hubs, actions);
    return rows.autorelease();
}

void CameraInfoRows::load(BaseLayout& page, const std::vector<CameraHubEntry>& hubs, const Actions& actions) {
    const CameraParameters& parameters = m_camera.parameters;
    m_name = addText(TextId::CAMERA_NAME, m_camera.name);
    addHub(hubs);
    m_alarmMode = addChoice(TextId::MOTION_ALERT,
                            {{"0", getLangText(TextId::NONE)}, {"3", getLangText(TextId::MOTION_AND_SOUND)}},
                            std::to_string(parameters.alarmMode));
    addRecording(page);
    m_sensorType = addChoice(TextId::ALARM_TYPE,
                             {{std::to_string(PERIMETER_SENSOR), getLangText(TextId::PERIMETER_CAMERA)},
                              {std::to_string(INTERIOR_SENSOR), getLangText(TextId::INTERIOR_CAMERA)},
                              {std::to_string(BYPASSED_SENSOR), getLangText(TextId::NONE)}},
                             std::to_string(parameters.sensorType));
    addVideo(actions);
    addSnapshot();
    if (m_camera.getKind().isReadByService)
        addRouter(actions);
    addButton(TextId::DELETE_CAMERA, {m_contentSize.width, BUTTON_HEIGHT}, "", actions.removeCamera);
    addSpace(10);
    layoutChildrenVertically(this);
}

void CameraInfoRows::refresh() {
    m_schedule->setValue(describeSchedule(m_camera.id));
    m_storage->refresh(m_camera, CameraStorageRows::Places::CLOUD);
}

// Groups of rows

void CameraInfoRows::addHub(const std::vector<CameraHubEntry>& hubs) {
    Options options;
    for (const CameraHubEntry& hub : hubs)
        options.emplace_back(std::to_string(hub.id), hub.name);
    const int ownHub = m_camera.parameters.hubId;
    const int hubId = ownHub > 0 ? ownHub : m_camera.hubId; // older programs wrote only the latter
    const auto known = std::ranges::find(hubs, hubId, &CameraHubEntry::id);
    if (known != hubs.end()) {
        m_hub = *known;
    } else if (hubId > 0) { // the list may have been refused; the camera stays with its hub
        m_hub = {hubId, m_camera.parameters.hubAddrId, "", ""};
        options.emplace_back(std::to_string(hubId), "N/A");
    }
    options.emplace_back("-1", getLangText(TextId::NONE));
    auto* row = UIEditCellButton::createValueCell({m_contentSize.width, 105}, getLangText(TextId::SELECT_CAMERA_HUB));
    row->setOptions(options);
    row->selectOptionByKey(std::to_string(m_hub.id));
    row->setEnabled(false);
    addChild(row);
}

void CameraInfoRows::addRecording(BaseLayout& page) {
    addChild(createSectionHeader(TextId::RECORDING));
    m_schedule = createScheduleRow(page, m_camera.id);
    addChild(m_schedule);
    m_storage = CameraStorageRows::create(page, m_camera, CameraStorageRows::Places::CLOUD, [] {});
    addChild(m_storage);
}

void CameraInfoRows::addVideo(const Actions& actions) {
    const CameraParameters& parameters = m_camera.parameters;
    const bool isBehindRouter = m_camera.getKind().isReadByService;
    m_videoIp = addText(TextId::VIDEO_IP_ADDRESS, isBehindRouter ? parameters.localAddress.get() : m_camera.ipAddress);
    m_videoPort =
        addText(TextId::VIDEO_PORT, std::to_string(isBehindRouter ? parameters.localPort.get() : m_camera.rtspPort));

    const auto* protocol = std::find(std::begin(PROTOCOLS), std::end(PROTOCOLS), parameters.videoProtocol.get());
    m_videoProtocol = addChoice(TextId::VIDEO_PROTOCOL, {{"1", "RTSP"}, {"2", "HTTP"}, {"3", "HTTPS"}},
                                std::to_string(protocol - std::begin(PROTOCOLS) + 1));
    m_videoAddress = addText(TextId::VIDEO_ADDRESS, getVideoAddress(parameters, m_camera.username, m_camera.password));
    m_username = addText(TextId::USERNAME, m_camera.username);
    m_password = addText(TextId::PASSWORD, m_camera.password);
    m_password->setPasswordMode(true);
    m_flip = ItemSwitchButtonStd::create(getLangText(TextId::FLIP_VERTICALLY), parameters.isFlipped);
    addChild(m_flip);
    addLink(TextId::FTP_SETTINGS, BUTTON_HEIGHT, actions.showAlarmTrigger);
}

void CameraInfoRows::addSnapshot() {
    addChild(createSectionHeader(TextId::TV_MULTIPLE_VIEW));
    const int port = m_camera.parameters.snapshotPort;
    m_snapshotPort =
        addText(TextId::SNAPSHOT_PORT, std::to_string(port ? port : DEFAULT_SNAPSHOT_PORT), TextId::SNAPSHOT_PORT_HINT);
    m_snapshotUrl = addText(TextId::SNAPSHOT_ADDRESS, m_camera.parameters.snapshotUrl, TextId::SNAPSHOT_ADDRESS_HINT);
}

void CameraInfoRows::addRouter(const Actions& actions) {
    auto* header = BGTextLayout::createFullHeight({m_contentSize.width, ROW_HEIGHT},
                                                  getLangText(TextId::ROUTER_MAPPING), LargeFontSize);
    header->getText()->setTextColor(Color4B::BLACK);
    addChild(header);
    m_publicIp = addText(TextId::PUBLIC_IP_ADDRESS, m_camera.parameters.publicAddress);
    m_publicPort = addText(TextId::PUBLIC_VIDEO_PORT, std::to_string(m_camera.parameters.publicPort));
    addSpace(20);
    addButton(TextId::UPNP_RESET, {240, BUTTON_HEIGHT}, BUTTON_BACKGROUND_IMAGE, actions.forwardPort);
    addSpace(50);
}

// Rows

ItemPopEditBox* CameraInfoRows::addText(TextId title, const std::string& value, std::optional<TextId> hint) {
    auto* row = ItemPopEditBox::create(getLangText(title), value, hint ? getLangText(*hint) : "");
    addChild(row);
    return row;
}

UIEditCellButton* CameraInfoRows::addChoice(TextId title, const Options& options, const std::string& key) {
    auto* row = addLink(title, ROW_HEIGHT, nullptr);
    row->setOptions(options);
    row->selectOptionByKey(key);
    return row;
}

UIEditCellButton* CameraInfoRows::addLink(TextId title, float height, const std::function<void()>& action) {
    auto* row = UIEditCellButton::createValueCell({m_contentSize.width, height}, getLangText(title));
    if (action)
        row->setSelectCallback([action](Ref*) { action(); });
    addChild(row);
    return row;
}

void CameraInfoRows::addButton(TextId title, const Size& size, const std::string& image,
                               const std::function<void()>& action) {
    auto* button = ui::Button::create(image);
    button->setNineSliceEnabled(true);
    button->setContentSize(size);
    button->setAnchorPoint(Vec2());
    button->setPosition(Vec2((m_contentSize.width - size.width) / 2, 0));
    button->setTitleFontName(AppFontFile);
    button->setTitleFontSize(LargeFontSize);
    button->setTitleText(getLangText(title));
    button->setClickCallback([action](Ref*) { action(); });
    addChild(button);
}

void CameraInfoRows::addSpace(float height) {
    addChild(createLayoutWithSize({m_contentSize.width, height}));
}

// Values

const std::string& CameraInfoRows::getVideoIp() const {
    return m_videoIp->getValue();
}

const std::string& CameraInfoRows::getVideoPort() const {
    return m_videoPort->getValue();
}

const std::string& CameraInfoRows::getPublicPort() const {
    return m_publicPort->getValue();
}

void CameraInfoRows::setPublicIp(const std::string& address) {
    m_publicIp->setText(address);
}

std::optional<TextId> CameraInfoRows::findMissing() const {
    if (m_name->getValue().empty())
        return TextId::ENTER_CAMERA_NAME;
    if (getVideoIp().empty())
        return TextId::ENTER_VIDEO_IP_ADDRESS;
    if (getVideoPort().empty())
        return TextId::ENTER_VIDEO_PORT;
    return std::nullopt;
}

MYJson::Value CameraInfoRows::createEditRequest() const {
    CameraParameters parameters = m_camera.parameters;
    writeTo(parameters);

    MYJson::Value request;
    request["cameraId"] = static_cast<unsigned>(m_camera.id);
    request["name"] = m_name->getValue();
    request["mac_address"] = "";
    request["username"] = m_username->getValue();
    request["password"] = m_password->getValue();
    request["http_port"] = 0;
    request["type"] = m_camera.type;
    request["hub_id"] = m_hub.id;
    request["parameters"] = parameters.toText();

    // Where the service, or the hub, finds the camera.
    const bool isForwarded = m_publicIp && !m_publicIp->getValue().empty() && textToInt(getPublicPort()) > 0;
    request["ip_address"] = isForwarded ? m_publicIp->getValue() : getVideoIp();
    request["rtsp_port"] = textToInt(isForwarded ? getPublicPort() : getVideoPort());
    return request;
}

void CameraInfoRows::writeTo(CameraParameters& parameters) const {
    if (const int protocol = getKey(*m_videoProtocol); protocol > 0)
        parameters.videoProtocol = PROTOCOLS[protocol - 1];
    setVideoAddress(parameters, m_videoAddress->getValue(), m_username->getValue(), m_password->getValue());
    parameters.snapshotUrl = m_snapshotUrl->getValue();
    parameters.snapshotPort = textToInt(m_snapshotPort->getValue());
    parameters.hubAddrId = m_hub.addrId;
    parameters.hubId = std::max(m_hub.id, 0);
    parameters.localAddress = getVideoIp();
    parameters.localPort = textToInt(getVideoPort());
    if (m_publicIp) {
        parameters.publicAddress = m_publicIp->getValue();
        parameters.publicPort = textToInt(getPublicPort());
    }
    parameters.alarmMode = getKey(*m_alarmMode);
    parameters.sensorType = getKey(*m_sensorType);
    parameters.isFlipped = m_flip->getSwitch()->isSelected();
    parameters.recordingLabel = m_storage->getRecordingType();
}
