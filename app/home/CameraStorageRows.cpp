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

CameraStorageRows* CameraStorageRows::create(BaseLayout& page, const CameraRecord& camera, Places places,
                                             const std::function<void()>& onDrivePicked) {
    auto rows = makeRef<CameraStorageRows>();
    if (!rows->init())
        return nullptr;
    rows->m_page = &page;
    rows->m_onDrivePicked = onDrivePicked;
    rows->setContentSize({page.getContentSize().width, 0});
    rows->load(camera, places);
    return rows.autorelease();
}

void CameraStorageRows::refresh(const CameraRecord& camera, Places places) {
    if (m_isNewChoice)
        return;
    removeAllChildren();
    m_storageId = NO_STORAGE;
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
        if (!isChosen)
            return;
        m_storageId = id;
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
}

void CameraStorageRows::onPlanPicked() {
    const int id = std::atoi(m_plan->getSelectedOption().first.c_str());
    if (id == MORE_STORAGE) {
        m_plan->setSelectedOption({std::to_string(NO_STORAGE), getLangText(TextId::NONE)});
        m_plan->selectOptionByKey(std::to_string(m_storageId)); // the present one, if there is any
        m_isNewChoice = false;                                  // from now on that page decides
        openCloudStorage(*m_page);
        return;
    }
    // Also when it is the present choice: the service may not have been let in yet, or not any more.
    if (m_plan->wasPicked() && AccountData::getInstance()->getSubscriptionById(id).plan == DRIVE_PLAN)
        m_onDrivePicked();
    if (id == NO_STORAGE || id == m_storageId) // the list closed without a new choice
        return;
    if (id > 0)
        bindSubscription(id, m_cameraId);
    else if (m_storageId > 0)
        bindSubscription(m_storageId, 0);
    m_storageId = id;
    m_isNewChoice = true;
    showRecordingType();
}

void CameraStorageRows::confirmCloudStorage() const {
    const Subscription bound = AccountData::getInstance()->getSubscriptionByCameraId(m_cameraId);
    if ((m_storageId == ON_CAMERA || m_storageId == ENCRYPTED) && bound.id != NO_STORAGE)
        bindSubscription(bound.id, 0);
    if (m_storageId <= 0 || !m_isNewChoice || bound.id == m_storageId)
        return;
    // Another user may have given it to another camera meanwhile.
    expectLateReply(FrameCommand::SUBSCRIPTION_LIST, [id = m_storageId, cameraId = m_cameraId](const MYJson::Value&) {
        if (AccountData::getInstance()->getSubscriptionById(id).cameraId == 0)
            bindSubscription(id, cameraId);
    });
    queueForServer(FrameCommand::SUBSCRIPTION_LIST);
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
