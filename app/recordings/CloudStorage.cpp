#include "app/recordings/CloudStorage.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/SGTime.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/recordings/StorageCameras.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/TopBar.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/ListView.h"

#include <cstdlib>
#include <ctime>
#include <vector>

using namespace engine;

namespace {

constexpr float STORAGE_ROW_HEIGHT = 90;
constexpr float CAMERA_NAME_WIDTH = 175;
constexpr float CAMERA_NAME_SIZE = 24;
constexpr std::size_t LONGEST_TITLE = 25; // bytes

constexpr char NO_CHOICE[] = "-1"; // keys of the cameras to choose from
constexpr char NO_CAMERA[] = "0";

AccountData* account() {
    return AccountData::getInstance();
}

std::uint64_t now() {
    return static_cast<std::uint64_t>(nowMillis() / 1000);
}

std::string shortenTitle(const std::string& title) {
    return title.size() > LONGEST_TITLE ? replaceAll(title, "History", "...") : title;
}

std::string nameOrNone(const CameraRecord& camera) {
    return camera.id == 0 ? getLangText(TextId::NONE) : camera.name;
}

/// Which cameras it is for.
std::string describeType(const Subscription& storage) {
    if (storage.groupId.empty()) {
        if (storage.type == "Lumvex")
            return getLangText(TextId::LUMVEX_CAMERA);
        if (storage.type == "Mobile")
            return getLangText(TextId::MOBILE_CAMERA);
        if (storage.type == "Lumvex_type" || storage.type == "DID_type")
            return storage.subType;
    }
    return getLangText(TextId::ANY_CAMERA);
}

} // namespace

CloudStorage* CloudStorage::create(const Size& size) {
    auto page = makeRef<CloudStorage>();
    return page->init(size) ? page.autorelease() : nullptr;
}

bool CloudStorage::init(const Size& size) {
    if (!FormPage::init(size, getLangText(TextId::CLOUD_STORAGE_TITLE)))
        return false;
    addBackground();
    return true;
}

void CloudStorage::setBackLayout(Ref* layout) {
    m_backLayout = dynamic_cast<Node*>(layout);
}

void CloudStorage::onEnter() {
    FormPage::onEnter();
    requestStorageList();
}

void CloudStorage::onBack() {
    if (m_camera)
        loadLayout();
    else if (m_backLayout)
        returnToSettings(*m_backLayout);
    else
        goHome();
}

// ---- Replies

void CloudStorage::requestStorageList() {
    request(FrameCommand::SUBSCRIPTION_LIST, MYJson::objectValue);
}

void CloudStorage::onReply(FrameCommand command, const MYJson::Value& reply) {
    if (jsonInt(reply, "status") != 1)
        showRefusal(reply);
    else if (command == FrameCommand::SUBSCRIPTION_LIST)
        loadLayout(); // the store has taken the list already
    else if (command == FrameCommand::SUBSCRIPTION_BIND)
        requestStorageList();
}

// ---- The list

void CloudStorage::loadLayout() {
    m_camera = nullptr;
    getList()->removeAllItems();
    m_topBar->setTitle(getLangText(TextId::CLOUD_STORAGE_TITLE));

    for (const Subscription& storage : account()->getSubscriptions()) {
        UIEditCellButton* row = addStorage(storage.planName, nameOrNone(account()->getCameraById(storage.cameraId)));
        row->setSelectCallback([this, id = storage.id](Ref*) { showStorage(id); });
    }
    for (const ConstPlan& plan : account()->getConstPlans()) {
        const CameraRecord camera = account()->findCameraBySerial(plan.did);
        if (camera.id == 0 || !camera.parameters.savesEncrypted)
            continue;
        UIEditCellButton* row =
            addStorage(account()->getCloudPlanByProductId(plan.getPlanIdAt(now())).planName, camera.name);
        row->setSelectCallback([this, did = plan.did](Ref*) { showE2eeStorageLayout(did); });
    }
    addRow(createLayoutWithSize({m_contentSize.width, 40}));
}

UIEditCellButton* CloudStorage::addStorage(const std::string& title, const std::string& cameraName) {
    UIEditCellButton* row =
        UIEditCellButton::createValueCell({m_contentSize.width, STORAGE_ROW_HEIGHT}, shortenTitle(title),
                                          ellipsizeText(cameraName, CAMERA_NAME_SIZE, CAMERA_NAME_WIDTH));
    row->setTitleFontSize(static_cast<int>(LargeFontSize) - 2);
    row->setValueFontSize(static_cast<int>(LargeFontSize) - 8);
    row->setValueOpacity(255);
    return addRow(row);
}

void CloudStorage::showStorage(int id) {
    m_storage = account()->getSubscriptionById(id);
    if (m_storage.id > 0) // otherwise it has gone meanwhile
        showEditStorageSpaceLayout();
}

// ---- Details

void CloudStorage::beginDetails(const std::string& cameraName) {
    getList()->removeAllItems();
    m_topBar->setTitle(getLangText(TextId::DETAIL_TITLE));
    m_camera = UIEditCellButton::createValueCell({m_contentSize.width, STORAGE_ROW_HEIGHT},
                                                 getLangText(TextId::CAMERA) + ": ", cameraName);
    m_camera->setValueOpacity(255);
    addRow(m_camera);
}

void CloudStorage::addInfo(TextId title, const std::string& value) {
    UIEditCellButton* row =
        UIEditCellButton::createInputCell({m_contentSize.width, STORAGE_ROW_HEIGHT}, getLangText(title) + ": ");
    row->setValue(value);
    row->setEnabled(false);
    addRow(row);
}

void CloudStorage::addRecordingType(const std::string& plan) {
    addInfo(TextId::RECORDING_TYPE, getLangText(plan.ends_with('t') ? TextId::CONTINUOUS : TextId::MOTION_ALERT));
}

void CloudStorage::addExpiry(std::uint64_t time) {
    const auto seconds = static_cast<std::time_t>(time);
    std::tm local = {};
    localtime_r(&seconds, &local);
    char date[16] = "";
    std::strftime(date, sizeof date, "%d/%m/%y", &local);
    addInfo(TextId::EXPIRED, date);
}

void CloudStorage::addSaveButton(const std::function<void()>& onSave) {
    addRow(createLayoutWithSize({m_contentSize.width, 30}));
    addRow(BottomButton::create({m_contentSize.width, 80}, getLangText(TextId::SAVE), [onSave](Ref*) { onSave(); }));
}

void CloudStorage::showEditStorageSpaceLayout() {
    beginDetails(nameOrNone(account()->getCameraById(m_storage.cameraId)));
    std::vector<UIEditCellButton::Option> cameras = {{NO_CAMERA, getLangText(TextId::NONE)}};
    for (const CameraRecord& camera : account()->getCameraList())
        if (!account()->hasSubscriptionForCamera(camera.id) && isForCamera(m_storage, camera))
            cameras.emplace_back(std::to_string(camera.id), camera.name);
    m_camera->setOptions(cameras);

    addInfo(TextId::PLAN, m_storage.planName);
    addRecordingType(m_storage.plan);
    addInfo(TextId::TYPE, describeType(m_storage));
    addSaveButton([this] { onSaveStorageSpace(); });
}

void CloudStorage::onSaveStorageSpace() {
    const std::string choice = m_camera->getSelectedOption().first;
    const int cameraId = std::atoi(choice.c_str());
    const bool isGrouped = !m_storage.groupId.empty();
    if (choice == NO_CHOICE || (isGrouped && cameraId == m_storage.cameraId)) {
        if (!isGrouped)
            showText(TextId::CAMERA_UNCHANGED);
        return;
    }
    bindSubscription(m_storage.id, cameraId);
    showBusyUntil(FrameCommand::SUBSCRIPTION_BIND);
}

void CloudStorage::showE2eeStorageLayout(const std::string& did) {
    const ConstPlan plan = account()->getConstPlanByDid(did);
    const CloudPlan current = account()->getCloudPlanByProductId(plan.getPlanIdAt(now()));
    const CameraRecord camera = account()->findCameraBySerial(did);
    if (plan.did.empty() || current.planId.empty() || camera.id == 0)
        return;

    beginDetails(camera.parameters.savesEncrypted ? camera.name : getLangText(TextId::NONE));
    m_camera->setEnabled(false);
    addInfo(TextId::PLAN, current.planName);
    const auto addPlan = [this](const std::string& id, std::uint64_t end) {
        if (account()->getCloudPlanByProductId(id).planId.empty())
            return;
        addRecordingType(id);
        addExpiry(end);
    };
    addPlan(plan.constPlanId, plan.motionStart);
    addPlan(plan.motionPlanId, plan.end);
    addInfo(TextId::TYPE, did);
    addSaveButton([] { showText(TextId::CAMERA_UNCHANGED); }); // which storage it is can't be changed here
}
