#include "app/home/CameraStorageRows.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/home/CameraRows.h"
#include "app/net/AccountData.h"
#include "app/net/account/LateReplies.h"
#include "app/net/account/ServerRequests.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UIEditCellButton.h"

#include <cstdlib>

using namespace engine;

namespace {

// In place of a cloud storage's id
constexpr int MORE_STORAGE = 0;
constexpr int NO_STORAGE = -1;
constexpr int ON_CAMERA = -10001;
constexpr int ENCRYPTED = -10002; // from end to end

constexpr char ON_MOTION[] = "0";
constexpr char CONTINUOUS[] = "1";

constexpr float ROW_HEIGHT = 100;
constexpr Color4B GREY{166, 166, 166, 255};

const std::string& nameOf(const Subscription& storage) {
    return storage.planName.empty() ? storage.plan : storage.planName;
}

} // namespace

void settleStorage(const StorageChoice& choice) {
    if (!choice.isKnown())
        return;
    // The service is asked first: another user may have given a storage to another camera meanwhile.
    expectLateReply(FrameCommand::SUBSCRIPTION_LIST, [choice](const MYJson::Value&) {
        const auto& [cameraId, storageId, isNew, tried] = choice;
        const AccountData* account = AccountData::getInstance();
        const int holder = storageId > 0 ? account->getSubscriptionById(storageId).cameraId : cameraId;
        if (holder == cameraId) {
            for (const Subscription& storage : account->getSubscriptions())
                if (storage.cameraId == cameraId && storage.id != storageId)
                    bindSubscription(storage.id, 0);
        } else if (holder == 0 && isNew) { // the request was lost
            bindSubscription(storageId, cameraId);
            settleStorage({cameraId, storageId, false, tried});
        }
    });
    queueForServer(FrameCommand::SUBSCRIPTION_LIST);
}

CameraStorageRows* CameraStorageRows::create(BaseLayout& page, const CameraRecord& camera, Places places,
                                             const std::function<void()>& onDrivePicked, const StorageChoice& former) {
    auto rows = makeRef<CameraStorageRows>();
    if (!rows->init())
        return nullptr;
    rows->m_page = &page;
    rows->m_onDrivePicked = onDrivePicked;
    rows->setContentSize({page.getContentSize().width, 0});
    rows->m_storageId = former.storageId;
    rows->m_isNewChoice = former.isNew;
    rows->m_tried = former.tried;
    rows->load(camera, places);
    return rows.autorelease();
}

void CameraStorageRows::refresh(const CameraRecord& camera, Places places) {
    if (m_isNewChoice)
        return;
    removeAllChildren();
    load(camera, places);
}

void CameraStorageRows::load(const CameraRecord& camera, Places places) {
    const CameraParameters& parameters = camera.parameters;
    m_cameraId = camera.id;
    m_serialNumber = parameters.serialNumber;
    addPlan(parameters, places);

    m_recordingType = UIEditCellButton::createInputCell({m_contentSize.width, ROW_HEIGHT}, getLangText(TextId::TYPE));
    m_recordingType->setValueColor(GREY);
    m_recordingType->setOptions(
        {{ON_MOTION, getLangText(TextId::MOTION_ALERT)}, {CONTINUOUS, getLangText(TextId::CONTINUOUS)}});
    m_recordingType->setEnabled(false);
    addChild(m_recordingType);
    showRecordingType();
    if (m_storageId == ON_CAMERA)
        m_recordingType->selectOptionByKey(parameters.recordsContinuously ? CONTINUOUS : ON_MOTION);
    layoutChildrenVertically(this);
}

void CameraStorageRows::addPlan(const CameraParameters& parameters, Places places) {
    m_plan = UIEditCellButton::createTitleValueCell({m_contentSize.width, ROW_HEIGHT}, getLangText(TextId::PLAN),
                                                    getLangText(TextId::NONE), [this](Ref*) { onPlanPicked(); });
    addChild(m_plan);

    // The last one that holds is the present choice.
    std::vector<UIEditCellButton::Option> options;
    const auto addOption = [&](int id, const std::string& name, bool isChosen) {
        options.emplace_back(std::to_string(id), name);
        if (isChosen)
            m_plan->setSelectedOption(options.back());
    };
    if (places == Places::ANYWHERE)
        addOption(ENCRYPTED, getLangText(TextId::DEFAULT), parameters.savesEncrypted);
    for (const Subscription& storage : AccountData::getInstance()->getSubscriptions())
        if (storage.cameraId == 0 || storage.cameraId == m_cameraId)
            addOption(storage.id, nameOf(storage), storage.cameraId == m_cameraId);
    if (places == Places::ANYWHERE)
        addOption(ON_CAMERA, getLangText(TextId::LOCAL_STORAGE), parameters.savesOnCamera);
    addOption(MORE_STORAGE, getLangText(TextId::MORE_CLOUD_STORAGE), false);
    m_plan->setOptions(options);

    const int former = m_storageId;
    if (m_isNewChoice || AccountData::getInstance()->getSubscriptionById(former).cameraId == m_cameraId)
        m_plan->selectOptionByKey(std::to_string(former)); // which other cameras may have got meanwhile
    m_storageId = std::atoi(m_plan->getSelectedOption().first.c_str());
    m_isNewChoice = m_isNewChoice && m_storageId == former;
}

void CameraStorageRows::onPlanPicked() {
    const int id = std::atoi(m_plan->getSelectedOption().first.c_str());
    if (id == MORE_STORAGE) {
        m_plan->setSelectedOption({std::to_string(NO_STORAGE), getLangText(TextId::NONE)});
        m_plan->selectOptionByKey(std::to_string(m_storageId)); // the present one, if there is any
        // From now on that page decides, unless the new choice only waits to be saved in place of a cloud storage.
        m_isNewChoice =
            m_isNewChoice && m_storageId < 0 && AccountData::getInstance()->hasSubscriptionForCamera(m_cameraId);
        openCloudStorage(*m_page);
        return;
    }
    const AccountData* account = AccountData::getInstance();
    // Also when it is the present choice: the service may not have been let in yet, or not any more.
    if (m_plan->wasPicked() && account->getSubscriptionById(id).plan == DRIVE_PLAN)
        m_onDrivePicked();
    if (id == NO_STORAGE || id == m_storageId) // the list closed without a new choice
        return;
    const int holder = account->getSubscriptionById(m_storageId).cameraId;
    if (m_tried.contains(m_storageId) && (holder == 0 || holder == m_cameraId)) // no other camera has got it meanwhile
        bindSubscription(m_storageId, 0);
    if (id > 0) {
        if (account->getSubscriptionById(id).cameraId != m_cameraId)
            m_tried.insert(id);
        bindSubscription(id, m_cameraId);
    }
    m_storageId = id;
    m_isNewChoice = true;
    showRecordingType();
}

void CameraStorageRows::showRecordingType() {
    if (m_plan->getSelectedOption().first == std::to_string(NO_STORAGE)) {
        m_recordingType->setValue("N/A");
        m_recordingType->setEnabled(false);
        return;
    }
    m_recordingType->selectOptionByKey(isContinuous() ? CONTINUOUS : ON_MOTION);
    if (m_storageId != ENCRYPTED)
        m_recordingType->setEnabled(m_storageId == ON_CAMERA);
}

bool CameraStorageRows::isContinuous() const {
    const AccountData* account = AccountData::getInstance();
    if (m_storageId == ENCRYPTED)
        return !account->getConstPlanByDid(m_serialNumber).constPlanId.empty();
    return m_storageId == ON_CAMERA || account->getSubscriptionById(m_storageId).continuous;
}

std::string CameraStorageRows::getRecordingType() const {
    return m_recordingType->getValue();
}

void CameraStorageRows::writeTo(CameraParameters& parameters) const {
    parameters.savesOnCamera = m_storageId == ON_CAMERA;
    parameters.savesEncrypted = m_storageId == ENCRYPTED;
    parameters.recordsContinuously = m_recordingType->getSelectedOption().first == CONTINUOUS;
}
