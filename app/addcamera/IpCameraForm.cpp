#include "app/addcamera/IpCameraForm.h"

#include "app/addcamera/NewIpCamera.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/SectionHeader.h"
#include "app/ui/widgets/UIEditCellButton.h"

using namespace engine;

namespace {

constexpr char USUAL_SNAPSHOT_PORT[] = "80";

constexpr struct {
    const char* key;
    const char* name;
    const char* protocol;
} PROTOCOLS[] = {{"1", "RTSP", "rtsp://"}, {"2", "HTTP", "http://"}, {"3", "HTTPS", "https://"}};

} // namespace

IpCameraForm* IpCameraForm::create(float width) {
    auto form = makeRef<IpCameraForm>();
    if (!form->init())
        return nullptr;
    form->setContentSize({width, 0});
    form->load();
    return form.autorelease();
}

void IpCameraForm::load() {
    m_ip = addText(TextId::LOCAL_IP_ADDRESS, TextId::LOCAL_IP_ADDRESS_HINT);
    m_username = addText(TextId::USERNAME, TextId::CAMERA_USERNAME_HINT);
    m_password = addText(TextId::PASSWORD, TextId::CAMERA_PASSWORD_HINT);
    m_password->setPasswordMode(true);

    std::vector<UIEditCellButton::Option> options;
    for (const auto& each : PROTOCOLS)
        options.emplace_back(each.key, each.name);
    m_protocol = UIEditCellButton::createValueCell({m_contentSize.width, 100}, getLangText(TextId::VIDEO_PROTOCOL));
    m_protocol->setOptions(options);
    m_protocol->selectOptionByKey(PROTOCOLS[0].key);
    addChild(m_protocol);

    m_port = addText(TextId::VIDEO_PORT, TextId::VIDEO_PORT_HINT);
    m_videoAddress = addText(TextId::VIDEO_ADDRESS, TextId::VIDEO_ADDRESS_HINT);
    addChild(createSectionHeader(TextId::TV_MULTIPLE_VIEW));
    m_snapshotPort = addText(TextId::SNAPSHOT_PORT, TextId::SNAPSHOT_PORT_HINT);
    m_snapshotAddress = addText(TextId::SNAPSHOT_ADDRESS, TextId::SNAPSHOT_ADDRESS_HINT);
    layoutChildrenVertically(this);
}

ItemPopEditBox* IpCameraForm::addText(TextId title, TextId hint) {
    auto* row = ItemPopEditBox::create(getLangText(title), "", getLangText(hint));
    addChild(row);
    return row;
}

void IpCameraForm::show(const NewIpCamera& camera) {
    m_ip->setValue(camera.info.ipAddress);
    m_username->setValue(camera.username);
    m_password->setValue(camera.password);
    for (const auto& each : PROTOCOLS)
        if (camera.info.protocol == each.protocol)
            m_protocol->selectOptionByKey(each.key);
    m_port->setValue(camera.info.port == 0 ? "" : std::to_string(camera.info.port));
    m_videoAddress->setValue(camera.info.url);
    m_snapshotPort->setValue(camera.info.snapshotPort.empty() ? USUAL_SNAPSHOT_PORT : camera.info.snapshotPort);
    m_snapshotAddress->setValue(camera.info.snapshotUrl);
}

std::optional<TextId> IpCameraForm::findMissing() const {
    if (m_ip->getValue().empty())
        return TextId::ENTER_IP_ADDRESS;
    if (m_port->getValue().empty())
        return TextId::ENTER_PORT;
    if (m_videoAddress->getValue().empty())
        return TextId::ENTER_VIDEO_ADDRESS;
    return std::nullopt;
}

void IpCameraForm::writeTo(NewIpCamera& camera) const {
    camera.username = m_username->getValue();
    camera.password = m_password->getValue();
    camera.info.ipAddress = m_ip->getValue();
    for (const auto& each : PROTOCOLS)
        if (m_protocol->getSelectedOption().first == each.key)
            camera.info.protocol = each.protocol;
    camera.info.port = textToInt(m_port->getValue());
    camera.info.url = m_videoAddress->getValue();
    camera.info.snapshotPort = m_snapshotPort->getValue();
    camera.info.snapshotUrl = m_snapshotAddress->getValue();
}
