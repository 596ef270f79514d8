#include "app/home/Main.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/AccountData.h"
#include "app/net/FrameFormat.h"
#include "app/net/SecurityData.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/ui/FirmwareOffer.h"
#include "app/ui/SecurityLook.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MainIconImage.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TopBar.h"
#include "engine/core/Director.h"
#include "engine/renderer/TextureCache.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/ListView.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float LOADING_DELAY = 0.05f; // lets the page show itself first
constexpr float FOLLOW_INTERVAL = 60;  // seconds
constexpr int ADD_CAMERA_TAG = 1001;

constexpr int COLUMN_WIDTH = 200;
constexpr int ROW_HEIGHT = 190;
constexpr int GRID_MARGIN = 20;

/// A Z-Wave device that somebody else adds has no name and no kind yet when the hub tells of it.
void followOthers() {
    if (!ZWaveData::getInstance()->getControllers().empty())
        requestFromServer(FrameCommand::ZWAVE_DEVICE_LIST);
}

} // namespace

Main* Main::create(Size size) {
    auto page = makeRef<Main>();
    return page->init(size) ? page.autorelease() : nullptr;
}

bool Main::init(Size size) {
    if (!BaseLayout::init())
        return false;
    setContentSize(size);
    setTouchEnabled(true);
    return true;
}

void Main::onEnter() {
    BaseLayout::onEnter();
    loadLayer();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
    scheduleOnce([this](float) { reloadHome(); }, LOADING_DELAY, "reloadHome");
    schedule([](float) { followOthers(); }, FOLLOW_INTERVAL, "followOthers");
    scheduleUpdate();
}

void Main::onExit() {
    BaseLayout::onExit();
    unscheduleUpdate();
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
}

void Main::loadLayer() {
    Director::getInstance()->getTextureCache()->removeUnusedTextures();
    removeAllChildren();

    addBackground();

    addTopBar(getLangText(TextId::DISARMED_TITLE));
    addMenuButton();
    m_securityIcon = ui::ImageView::create("main-arm-disarm-icon.png");
    m_securityIcon->setTouchEnabled(true);
    m_securityIcon->setClickCallback([this](Ref* sender) { securityClickEvent(sender); });
    m_topBar->setRightButton(m_securityIcon);

    m_listView = ui::ListView::create();
    m_listView->setContentSize({m_contentSize.width, m_contentSize.height - TOP_BAR_HEIGHT - StatusBarHeight});
    addChild(m_listView);
}

void Main::reloadHome() {
    m_replyCount = 0;
    loadCameraList();
    AccountData::getInstance()->getSecurityData()->showPendingAlarm();
}

void Main::refresh() {
    AccountData* account = AccountData::getInstance();
    if (account->getDeviceListChanged()) {
        loadCameraList();
        account->setDeviceListChanged(false);
    } else {
        updateSecurityState();
    }
}

// ---- Tiles

void Main::update(float /*seconds*/) {
    if (m_gridOutdated)
        rebuildGrid();
}

void Main::rebuildGrid() {
    m_gridOutdated = false;
    updateSecurityState();

    const float width = m_contentSize.width;
    ui::Layout* grid = createIconGrid(createTiles(), width);
    const float height = grid->getContentSize().height;
    grid->setAnchorPoint({0.5f, 1});
    grid->setPosition(Vec2(width / 2, height));
    grid->setName("CameraList");

    ui::Layout* item = createLayoutWithSize({width, height});
    item->setTouchEnabled(true);
    item->addChild(grid);
    m_listView->removeAllItems();
    m_listView->appendItem(item);
    m_listView->refreshItems();
}

std::vector<ui::Widget*> Main::createTiles() {
    std::vector<ui::Widget*> tiles;
    const auto addTile = [this, &tiles](MainIconImage* tile, int tag, void (Main::*onClick)(Ref*)) {
        tile->setTag(tag);
        tile->setClickCallback([this, onClick](Ref* sender) { (this->*onClick)(sender); });
        tiles.push_back(tile);
    };

    const AccountData* account = AccountData::getInstance();
    for (const CameraRecord& camera : account->getCameraList()) {
        addTile(MainIconImage::create(camera.name, "camera-list-icon.png",
                                      WritablePath + cameraPictureName(camera.id, camera.addrId)),
                camera.id, &Main::cameraClickEvent);
    }
    const std::vector<ui::Widget*> zwaveTiles = createZWaveTiles(m_askedSensors);
    tiles.insert(tiles.end(), zwaveTiles.begin(), zwaveTiles.end());
    for (const HubRecord& hub : account->getHubList())
        if (hub.activated)
            addTile(MainIconImage::create(hub.name, "main-list-hub-icon.png"), hub.id, &Main::hubClickEvent);
    if (tiles.empty()) {
        addTile(MainIconImage::create(getLangText(TextId::ADD_CAMERA), "camera-add-icon.png"), ADD_CAMERA_TAG,
                &Main::addCameraClickEvent);
    }
    return tiles;
}

ui::Layout* Main::createIconGrid(const std::vector<ui::Widget*>& tiles, float width) {
    const int count = static_cast<int>(tiles.size());
    const int fitting = (static_cast<int>(std::max(width, 220.0f)) - GRID_MARGIN) / COLUMN_WIDTH;
    const int columns = std::max(std::min(fitting, count), 1);
    const int rows = (count + columns - 1) / columns;
    const int height = rows * ROW_HEIGHT + GRID_MARGIN / 2;

    ui::Layout* grid =
        createLayoutWithSize({static_cast<float>(columns * COLUMN_WIDTH + GRID_MARGIN), static_cast<float>(height)});
    grid->setTouchEnabled(true);
    for (int i = 0; i < count; ++i) {
        const int x = i % columns * COLUMN_WIDTH + 110;
        const int y = height - (i / columns * ROW_HEIGHT + 100);
        tiles[i]->setPosition(Vec2(static_cast<float>(x), static_cast<float>(y)));
        grid->addChild(tiles[i]);
    }
    return grid;
}

void Main::cameraClickEvent(Ref* sender) {
    const CameraRecord camera = AccountData::getInstance()->getCameraById(static_cast<Node*>(sender)->getTag());
    if (camera.id > 0 && !offerFirmwareUpdate(camera, FirmwareUpdate::MAJOR))
        openLiveView(camera);
}

void Main::hubClickEvent(Ref* sender) {
    const HubRecord hub = AccountData::getInstance()->getHubById(static_cast<Node*>(sender)->getTag());
    if (hub.id > 0)
        openHubEditor(hub);
}

void Main::addCameraClickEvent(Ref* /*sender*/) {
    openAddCamera();
}

// ---- Security state

void Main::updateSecurityState() {
    if (!m_securityIcon)
        return;
    const SecurityLook look = getSecurityLook(AccountData::getInstance()->getSecurityData()->getStatusWord());
    if (!look.title.empty())
        m_topBar->setTitle(look.title);
    m_securityIcon->loadImage(look.icon);
}

void Main::securityClickEvent(Ref* /*sender*/) {
    openSecurity();
}

// ---- Replies and keys

void Main::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    if (frame->getType() != FRAME_REPLY || (command != FrameCommand::CAMERA_LIST && command != FrameCommand::HUB_LIST))
        return;
    ++m_replyCount;
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1)
        showRefusal(reply);
    // The account has taken in the lists already.
    if (m_replyCount >= 2)
        loadCameraList();
}

void Main::backView() {
    if (closeOverlay() || closeMenu())
        return;
    const auto exitApp = [] { Director::getInstance()->end(); };
    PopListView::showConfirm(this, getLangText(TextId::CONFIRM_APP_EXIT), exitApp);
}

void Main::onMenuKey() {
    toggleMenu();
}
