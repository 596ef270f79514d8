#include "app/shell/AppDelegate.h"

#include "app/account/AutoLogin.h"
#include "app/account/ChangeMode.h"
#include "app/foundation/FileSystem.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LanguageManager.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/ClientKeys.h"
#include "app/net/ConnectionValues.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/StoredSession.h"
#include "app/net/zwave/ZWaveData.h"
#include "app/ui/BaseLayout.h"
#include "engine/core/Director.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/platform/Device.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/GLView.h"
#include "engine/platform/UserDefault.h"
#include "engine/ui/DoubleClick.h"
#include "engine/ui/KeyboardFocus.h"
#include "engine/ui/PressShade.h"
#include "engine/ui/WheelScrolling.h"

#include <csignal>

using namespace engine;

namespace {

constexpr float FRAME_INTERVAL = 1 / 60.0F; // seconds

// Screens are laid out for phones; on anything taller or wider the picture is stretched, never cut.
constexpr float DESIGN_WIDTH = 640;
constexpr float TALLEST_DESIGN = 1138;
constexpr float WIDEST_DESIGN = 853;

void setDesignResolution(GLView& view) {
    const Size& frame = view.getFrameSize();
    const float height = frame.height * DESIGN_WIDTH / frame.width;
    if (height > TALLEST_DESIGN)
        view.setDesignResolutionSize(DESIGN_WIDTH, TALLEST_DESIGN, ResolutionPolicy::EXACT_FIT);
    else if (height < WIDEST_DESIGN)
        view.setDesignResolutionSize(DESIGN_WIDTH, WIDEST_DESIGN, ResolutionPolicy::EXACT_FIT);
    else
        view.setDesignResolutionSize(DESIGN_WIDTH, height, ResolutionPolicy::SHOW_ALL);
}

} // namespace

bool AppDelegate::applicationDidFinishLaunching() {
    loadServiceConfiguration();
    std::signal(SIGPIPE, SIG_IGN); // a closed connection is an error of its socket
    setupDevice();
    setupGLView();
    nameForServers();
    WritablePath = FileUtils::getInstance()->getWritablePath();
    log("The program's files are in %s", WritablePath.c_str());

    // The connection's first requests carry the public key.
    setupFiles();
    setupManagers();
    LanguageManager::getInstance();
    ui::KeyboardFocus::start("focus-ring.png"); // before the pages, which get the keys that it leaves
    BaseLayout::listenToKeys();
    ui::dropStrayDoubleClicks();
    ui::followWheel();
    ui::shadePressedWidgets("press-shade.png");
    showFirstScreen();
    return true;
}

void AppDelegate::setupDevice() {
    Device::setKeepScreenOn(true);
    Device::setAccelerometerEnabled(true);
    Device::setAccelerometerInterval(FRAME_INTERVAL);
}

void AppDelegate::setupGLView() {
    Director* director = Director::getInstance();
    setDesignResolution(*director->getOpenGLView());

    VisibleSize = director->getWinSize();
    VisibleWidth = VisibleSize.width;
    VisibleHeight = VisibleSize.height;
    LeftPartWidth = VisibleWidth / 2;
    HeightScale = VisibleHeight / 1136;
    StatusBarHeight = getStatusBarHeight() > 0 ? getStatusBarHeight() : 40;
    PopupWidth = VisibleWidth > VisibleHeight ? VisibleWidth / 2 : VisibleWidth - 80;

    director->setDisplayStats(false);
    director->setAnimationInterval(FRAME_INTERVAL);
    director->setDepthTest(false);
}

void AppDelegate::nameForServers() {
    PlatformName = getTargetPlatform() == Platform::IPAD ? "ipad" : "iphone";
    OsName = "ios";
}

void AppDelegate::setupFiles() {
    makeDirectory(WritablePath + "cache/");

    // Without its keys the program can't sign in.
    if (!makeClientKeys())
        log("The program's keys can't be written to %s", getClientPrivateKeyPath().c_str());
}

void AppDelegate::setupManagers() {
    setClientAddrId(static_cast<std::uint32_t>(UserDefault::getInstance()->getInt("SRC")));
    ClientDelegate::setInstance(&m_clientScreens);
    ServerChangeMgr::getInstance(); // selects the server and connects
    ZWaveData::getInstance();       // hears of frames before any page
}

void AppDelegate::showFirstScreen() {
    if (const auto session = loadStoredSession()) {
        SelectedMode = session->mode;
        Director::getInstance()->runWithScene(AutoLogin::createScene(session->mode, session->userId, session->token));
        return;
    }
    Director::getInstance()->runWithScene(ChangeMode::createScene());
}

void AppDelegate::applicationDidEnterBackground() {
    Director* director = Director::getInstance();
    director->pause();
    director->stopAnimation();
    InBackground = true;
    PlayerWentToBackground = true;
    BackgroundTime = Clock::getInstance().steadyNow();
}

void AppDelegate::applicationWillEnterForeground() {
    Director* director = Director::getInstance();
    director->resume();
    director->startAnimation();
    InBackground = false;
    LinuxNetMgr::getInstance()->onEnterForeground();
}
