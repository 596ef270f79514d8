#include "app/addcamera/AddCameraView.h"

#include "app/addcamera/AddedCamera.h"
#include "app/addcamera/CameraNameForm.h"
#include "app/addcamera/IpCameraForm.h"
#include "app/addcamera/ModelForm.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/ipcamera/CameraSearch.h"
#include "app/ui/Alarm.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/ListItemLayout.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/ProgressContent.h"
#include "app/ui/widgets/SectionHeader.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/ListView.h"

#include <algorithm>
#include <utility>

using namespace engine;

namespace {

constexpr float DETECTION_SECONDS = 5;
constexpr char DETECTION_KEY[] = "showlayout5";
constexpr std::chrono::seconds LONGEST_FORWARDING{15};

IpCameraInfo readSource(const MYJson::Value& source) {
    IpCameraInfo info;
    info.id = jsonInt(source, "id");
    info.vendorName = jsonText(source, "vendor_name");
    info.modelNo = jsonText(source, "model_no");
    info.protocol = jsonText(source, "protocol");
    info.sourceType = jsonText(source, "sourceType");
    info.url = jsonText(source, "url");
    info.port = jsonInt(source, "port");
    info.audioModel = jsonText(source, "audioModel");
    info.audioType = jsonText(source, "audioType");
    info.audioUrl = jsonText(source, "audioUrl");
    info.flag = jsonText(source, "flag");
    info.cookies = jsonText(source, "cookies");
    info.dateCreated = jsonText(source, "date_created");
    info.dateUpdated = jsonText(source, "date_updated");
    return info;
}

/// Tells the service which of its entries is right.
void sendStreamFound(int sourceId) {
    MYJson::Value body;
    body["id"] = sourceId;
    requestFromServer(FrameCommand::SOURCE_STREAM_FOUND, jsonToString(body));
}

} // namespace

// Life

AddCameraView* AddCameraView::create(Size size) {
    auto page = makeRef<AddCameraView>();
    return page->init(size, getLangText(TextId::SELECT_HUB_TITLE)) ? page.autorelease() : nullptr;
}

AddCameraView::~AddCameraView() = default;

void AddCameraView::onEnter() {
    WizardPage::onEnter();
    request(FrameCommand::HUB_LIST, MYJson::objectValue);
    m_search = std::make_unique<CameraSearch>(LinuxNetMgr::getInstance()->getLocalAddress());
    schedule(static_cast<ScheduleSelector>(&AddCameraView::update));
}

void AddCameraView::onExit() {
    WizardPage::onExit();
    unschedule(static_cast<ScheduleSelector>(&AddCameraView::update));
    unschedule(DETECTION_KEY);
    m_search.reset();
    stopWork();
}

void AddCameraView::showWork() {
    m_isWorking = true;
    showBusy(LoadingLayer::REPLY_SECONDS, LoadingLayer::OnTimeout::LEAVE);
}

void AddCameraView::hideWork() {
    if (std::exchange(m_isWorking, false))
        endBusy();
}

void AddCameraView::stopWork() {
    m_streamSearch.cancel();
    m_portForwarding.cancel();
    hideWork();
}

void AddCameraView::update(float /*seconds*/) {
    if (const auto result = m_streamSearch.take())
        onStreamSearched(*result);
    if (const auto address = m_portForwarding.take()) {
        hideWork();
        showPublicAddress(*address);
    }
    if (m_step == Step::ADDRESS && !m_selectedAddressRow && m_search->getHosts() != m_shownHosts)
        showAddresses();
}

void AddCameraView::onNext() {
    switch (m_step) {
    case Step::MODEL:
        return detect();
    case Step::ADDRESS:
        return showSignIn();
    case Step::SIGN_IN:
        return searchStream();
    case Step::DETAILS:
        return takeDetails();
    case Step::PUBLIC_ADDRESS:
        return takePublicAddress();
    case Step::NAME:
        return addCamera();
    default:
        return;
    }
}

void AddCameraView::onBack() {
    switch (m_step) {
    case Step::MODEL:
        return showHubs();
    case Step::DETECT:
        unschedule(DETECTION_KEY);
        m_search->pause();
        return showModel();
    case Step::ADDRESS:
        return showModel();
    case Step::SIGN_IN:
        stopWork();
        return showModel();
    case Step::DETAILS:
        return m_modelForm->hasVendor() ? showSignIn() : showModel();
    case Step::PUBLIC_ADDRESS:
    case Step::NAME:
        return showDetails();
    default:
        return openAddCamera();
    }
}

void AddCameraView::backView() {
    if (m_isWorking && !AlarmShown)
        stopWork();
    else
        WizardPage::backView();
}

// The service

void AddCameraView::onServerFrameEvent(EventCustonServerFrame* frame) {
    WizardPage::onServerFrameEvent(frame);
    if (frame->getType() != FRAME_REPLY || frame->getCommand() != FrameCommand::SOURCE_STREAM_SEARCH)
        return;
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1)
        return;
    const MYJson::Value& sources = jsonMember(reply, "data");
    for (unsigned i = 0; i < sources.size(); ++i)
        m_streamSources.push_back(readSource(jsonElement(sources, i)));
}

void AddCameraView::onReply(FrameCommand command, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1)
        return showText(TextId::SOMETHING_WENT_WRONG);
    if (command == FrameCommand::HUB_LIST && m_step == Step::NONE)
        showHubs();
    else if (command == FrameCommand::SOURCE_VENDOR_SEARCH)
        m_modelForm->takeVendors(reply);
    else if (command == FrameCommand::SOURCE_MODEL_SEARCH)
        m_modelForm->takeModels(reply);
    else if (command == FrameCommand::CAMERA_ADD)
        onAdded(jsonInt(reply, "id"));
}

// The hub

void AddCameraView::showHubs() {
    m_step = Step::HUB;
    if (!m_hubRows) {
        m_hubRows = createContent();
        std::vector<CameraHubEntry> hubs = getCameraHubs(HubChoice::ACTIVATED);
        hubs.push_back({-1, -1, getLangText(TextId::VIRTUAL_HUB), ""});
        for (const CameraHubEntry& hub : hubs) {
            auto* row =
                ListItemLayout::createIconItem({m_contentSize.width, ROW_HEIGHT}, "hub-list-icon.png", hub.name);
            row->setTouchEnabled(true);
            row->setClickCallback([this, hub, row](Ref*) { selectHub(hub, row); });
            m_hubRows->addChild(row);
        }
        m_hubRows->addChild(createLayoutWithSize({m_contentSize.width, 30}));
        auto* hint = UITemplateLayout::create();
        hint->loadLeftTextAtMargin({m_contentSize.width, SmallFontSize}, getLangText(TextId::PHONE_AS_CAMERA_HINT));
        m_hubRows->addChild(hint);
    }
    showContent(TextId::SELECT_HUB_TITLE, m_hubRows);
}

void AddCameraView::selectHub(const CameraHubEntry& hub, ListItemLayout* row) {
    if (m_selectedHubRow)
        m_selectedHubRow->resetHighlight();
    m_selectedHubRow = row;
    row->setItemState(ListItemLayout::State::HIGHLIGHTED);
    m_camera.hub = hub;
    const auto goOn = [this] {
        showModel();
        m_modelForm->requestVendors();
    };
    PopListView::showOffer(this, getLangText(hub.id == -1 ? TextId::VIRTUAL_HUB_HINT : TextId::SAME_NETWORK_HINT),
                           getLangText(TextId::OK), goOn);
}

// The model

void AddCameraView::showModel() {
    m_step = Step::MODEL;
    if (!m_modelForm) {
        const auto showList = [this](SearchListView* list) { showPickList(list); };
        const auto ask = [this](FrameCommand command, const MYJson::Value& body) { request(command, body); };
        m_modelForm = ModelForm::create(m_contentSize.width, {ask, showList});
    }
    showContent(TextId::CAMERA_MODEL_TITLE, m_modelForm, TextId::DISCOVERY);
}

void AddCameraView::detect() {
    if (const auto streams = m_modelForm->createStreamRequest())
        queueForServer(FrameCommand::SOURCE_STREAM_SEARCH, jsonToString(*streams));
    showDetection();
}

// The address

void AddCameraView::showDetection() {
    m_step = Step::DETECT;
    showContent(TextId::DETECT_CAMERA_TITLE,
                createProgressContent(m_contentSize, getLangText(TextId::DETECTING_CAMERAS)));
    m_search->resume();
    scheduleOnce([this](float) { showAddresses(); }, DETECTION_SECONDS, DETECTION_KEY);
}

void AddCameraView::showAddresses() {
    const bool isRefresh = m_step == Step::ADDRESS;
    const float top = getList()->innerContainer()->getTopEdge();
    m_step = Step::ADDRESS;
    m_isTestWanted = true;
    m_selectedAddressRow = nullptr;
    m_camera.info.ipAddress.clear();
    m_shownHosts = m_search->getHosts();

    ui::Layout* content = createContent();
    const auto add = [this, content](const std::string& title, const std::string& address) {
        auto* row = ListItemLayout::createTextItem({m_contentSize.width, ROW_HEIGHT}, title, " ");
        row->setTouchEnabled(true);
        row->setClickCallback([this, address, row](Ref*) { selectAddress(address, row); });
        content->addChild(row);
    };
    for (const std::string& host : m_shownHosts)
        if (!AccountData::getInstance()->hasCameraAtAddress(host))
            add(host, host);
    add(getLangText(TextId::OTHER), "");
    showContent(TextId::SELECT_CAMERA_IP_TITLE, content, TextId::NEXT);
    if (isRefresh) { // what is heard late stands below the others, which mustn't move under the user's finger
        const float bottom = top - getList()->innerContainer()->getContentSize().height;
        getList()->jumpInnerContainerTo({0, std::min(bottom, 0.0F)});
    }
}

void AddCameraView::selectAddress(const std::string& address, ListItemLayout* row) {
    if (m_selectedAddressRow)
        m_selectedAddressRow->resetHighlight();
    m_selectedAddressRow = row;
    row->setItemState(ListItemLayout::State::HIGHLIGHTED);
    m_camera.info.ipAddress = address;
    m_search->pause();
}

// The picture

void AddCameraView::showSignIn() {
    m_step = Step::SIGN_IN;
    if (!m_signInForm) {
        m_signInForm = createContent();
        m_username =
            ItemPopEditBox::create(getLangText(TextId::USERNAME), "", getLangText(TextId::CAMERA_USERNAME_HINT));
        m_signInForm->addChild(m_username);
        m_password =
            ItemPopEditBox::create(getLangText(TextId::PASSWORD), "", getLangText(TextId::CAMERA_PASSWORD_HINT));
        m_password->setPasswordMode(true);
        m_signInForm->addChild(m_password);
    }
    showContent(TextId::SETTING_INFO_TITLE, m_signInForm, TextId::NEXT);
}

void AddCameraView::searchStream() {
    m_search->pause();
    m_camera.username = m_username->getValue();
    m_camera.password = m_password->getValue();
    const std::string address = m_camera.info.ipAddress;
    m_camera.info = {};
    m_camera.info.ipAddress = address;

    StreamSearchRequest search = {.cameraIp = address,
                                  .username = m_camera.username,
                                  .password = m_camera.password,
                                  .onvifDevices = m_search->getOnvifDevices(),
                                  .sources = m_streamSources};
    std::erase_if(search.onvifDevices, [&address](const auto& device) { return device.host != address; });
    showWork();
    m_streamSearch.start([search](const std::stop_token& stop) { return findStream(search, stop); });
}

void AddCameraView::onStreamSearched(const StreamSearchResult& result) {
    hideWork();
    // A camera also refuses the right password when its clock is wrong, or when it wants another kind of sign-in.
    if (!result.stream && result.isSignInRefused)
        return PopListView::showMessageWithOffer(this, getLangText(TextId::WRONG_PASSWORD), getLangText(TextId::MANUAL),
                                                 [this] { showDetails(); });
    if (const auto& found = result.stream) {
        m_camera.info = found->camera;
        if (found->onvif)
            m_camera.onvif = found->onvif;
        else
            sendStreamFound(found->camera.id);
    }
    showDetails();
}

void AddCameraView::showDetails() {
    m_step = Step::DETAILS;
    if (!m_detailsForm)
        m_detailsForm = IpCameraForm::create(m_contentSize.width);
    m_detailsForm->show(m_camera);
    showContent(TextId::CAMERA_INFO_TITLE, m_detailsForm, TextId::NEXT);
}

void AddCameraView::takeDetails() {
    if (const auto missing = m_detailsForm->findMissing())
        return showText(*missing);
    m_detailsForm->writeTo(m_camera);
    m_camera.publicIp.clear();
    m_camera.publicPort.clear();
    const IpCameraInfo& info = m_camera.info;
    if (m_camera.hub.id != -1 || !isPrivateIPv4(info.ipAddress))
        return showName();
    showWork();
    m_portForwarding.start([address = info.ipAddress, port = info.port](const std::stop_token& stop) {
        return forwardPort(address, port, LONGEST_FORWARDING, stop);
    });
}

// The way from the internet

void AddCameraView::showPublicAddress(const PublicAddress& address) {
    m_step = Step::PUBLIC_ADDRESS;
    ui::Layout* content = createContent();
    const auto add = [content](TextId title, const std::string& value, const std::string& hint) {
        auto* row = ItemPopEditBox::create(getLangText(title), value, hint);
        content->addChild(row);
        return row;
    };
    content->addChild(createSectionHeader(TextId::INTERNAL_ADDRESS, ROW_HEIGHT));
    add(TextId::IP, m_camera.info.ipAddress, "")->setTouchEnabled(false);
    add(TextId::PORT, std::to_string(m_camera.info.port), "")->setTouchEnabled(false);
    content->addChild(createSectionHeader(TextId::PUBLIC_ADDRESS_MAPPING, ROW_HEIGHT));
    const bool isForwarded = address.port != -1;
    m_publicIp = add(TextId::IP, isForwarded ? address.ip : "", getLangText(TextId::PUBLIC_IP_ADDRESS_HINT));
    m_publicPort =
        add(TextId::PORT, isForwarded ? std::to_string(address.port) : "", getLangText(TextId::PUBLIC_PORT_HINT));
    showContent(TextId::CAMERA_PUBLIC_IP_TITLE, content, TextId::NEXT);
}

void AddCameraView::takePublicAddress() {
    m_camera.publicIp = m_publicIp->getValue();
    m_camera.publicPort = m_publicPort->getValue();
    m_isTestWanted = !m_camera.publicIp.empty() && !m_camera.publicPort.empty();
    if (m_isTestWanted)
        showName();
    else
        PopListView::showMessage(this, getLangText(TextId::PORT_FORWARDING_FAILED), [this] { showName(); });
}

// The new camera

void AddCameraView::showName() {
    m_step = Step::NAME;
    if (!m_nameForm)
        m_nameForm = CameraNameForm::create(m_contentSize.width);
    showContent(TextId::NAME_CAMERA_TITLE, m_nameForm, TextId::NEXT);
}

void AddCameraView::addCamera() {
    m_camera.name = m_nameForm->getCameraName();
    m_camera.sensorType = m_nameForm->getSensorType();
    if (m_camera.name.empty())
        return showText(TextId::ENTER_NEW_CAMERA_NAME);
    request(FrameCommand::CAMERA_ADD, createAddRequest(m_camera, m_search->getOnvifDevices()));
}

void AddCameraView::onAdded(int id) {
    openCameraTest({id, m_camera.hub, m_camera.info.ipAddress,
                    m_isTestWanted ? AddedCamera::FirstTest::REMOTE : AddedCamera::FirstTest::ALARM});
}
