#include "app/recordings/CloudStorage.h"

#include "app/foundation/SGTime.h"
#include "app/recordings/StorageCameras.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/Pages.h"
#include "app/ui/PartFunc.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "tests/support/HomeTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

class CloudStorageTest : public HomeTest {
protected:
    void openFromMenu() {
        signIn();
        toggleMenu();
        host().refresh(60);
        tapText("Cloud Storage");
        ASSERT_TRUE(waitForText("CLOUD STORAGE"));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
        host().refresh(60); // the menu closes
    }
    void goBack() {
        GlobalMethod::getInstance()->getSceneControl()->getMainPart()->getScreen()->backView();
        host().refresh(2);
    }
    void pickCamera(const std::string& name) {
        tapText("Camera: ");
        host().refresh(2);
        tapText(name);
        host().refresh(30);
    }
    /// Gives the storage that camera, as the list shows it afterwards.
    void bind(const std::string& storage, const std::string& camera) {
        tapText(storage);
        pickCamera(camera);
        tapText("Save");
        ASSERT_TRUE(waitForText("CLOUD STORAGE"));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
        EXPECT_TRUE(isShown(camera));
    }
    /// An account that no server knows.
    void openUnansweredPage(const std::string& storages) {
        service.follow(answerTo(FrameCommand::SUBSCRIPTION_LIST, R"("silent":true)"));
        setLists(R"([{"id":5,"name":"Porch","type":0}])", "[]");
        account->parseSubscriptions(R"({"status":1,"list":)" + storages + "}");
        show(createSceneWith(CloudStorage::create(VisibleSize)));
        receive(FrameCommand::SUBSCRIPTION_LIST, FRAME_REPLY, R"({"status":1,"list":)" + storages + "}");
        host().refresh(2);
    }
};

TEST_F(CloudStorageTest, AStorageGetsACameraAnotherOneAndNone) {
    openFromMenu();
    EXPECT_TRUE(isShown("Continuous, 30 days"));
    EXPECT_TRUE(isShown("Nursery")); // whose storage is encrypted from end to end
    expectTidyTexts();

    bind("Motion, 7 days", "Living Room");
    EXPECT_EQ(account->getSubscriptionByCameraId(58).id, 304);
    bind("Motion, 7 days", "Garden");
    EXPECT_EQ(account->getSubscriptionByCameraId(58).id, -1);
    EXPECT_EQ(account->getSubscriptionByCameraId(63).id, 304);
    bind("Motion, 7 days", "None");
    EXPECT_FALSE(account->hasSubscriptionForCamera(63));

    goBack();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
}

TEST_F(CloudStorageTest, ShowsARefusalAndStays) {
    openFromMenu();
    tapText("Motion, 1 day");
    EXPECT_TRUE(isShown("Lumvex Camera"));
    expectTidyTexts();
    tapText("Save");
    EXPECT_TRUE(isShown("Camera information without modification."));
    tapText("OK");

    service.follow(
        answerTo(FrameCommand::SUBSCRIPTION_BIND, R"("refuse":{"message":"This storage has expired."},"times":1)"));
    pickCamera("Living Room");
    tapText("Save");
    ASSERT_TRUE(waitForText("This storage has expired."));
    EXPECT_FALSE(isBusy());
    tapText("OK");
    EXPECT_TRUE(isShown("DETAIL"));
    goBack();
    EXPECT_TRUE(isShown("CLOUD STORAGE"));
    EXPECT_TRUE(isShown("Driveway"));
}

TEST_F(CloudStorageTest, ShowsThePlansOfAnEncryptedStorage) {
    const long long now = nowMillis() / 1000;
    MYJson::Value plan;
    plan["DID"] = "M2-2210-00086";
    plan["const_start"] = MYJson::Int64(now - 100);
    plan["const_plan_id"] = "home_30_const";
    plan["motion_start"] = MYJson::Int64(now + 86'400);
    plan["motion_plan_id"] = "motion_7";
    plan["end"] = MYJson::Int64(now + 2 * 86'400);
    service.follow(answerTo(FrameCommand::CONST_PLAN_LIST, R"("change":{"info":[)" + jsonToString(plan) + "]}"));
    openFromMenu();
    tapText("Nursery");
    EXPECT_TRUE(isShown("DETAIL"));
    EXPECT_TRUE(isShown("M2-2210-00086"));
    const std::vector<std::string> shown = texts();
    EXPECT_THAT(shown, testing::IsSupersetOf({"Continuous", "Motion Alert"}));
    EXPECT_EQ(std::ranges::count(shown, "Expired: "), 2);
    expectTidyTexts();
    tapText("Save");
    EXPECT_TRUE(isShown("Camera information without modification."));
}

TEST_F(CloudStorageTest, LeadsBackToThePageThatOpenedIt) {
    openHome();
    const RefPtr<CloudStorage> opener = CloudStorage::create(VisibleSize);
    GlobalMethod::loadMainPart(opener, PageId::CAMERA_SETTINGS);
    openCloudStorage(*opener);
    host().refresh(2);
    EXPECT_FALSE(opener->isRunning());
    goBack();
    EXPECT_TRUE(opener->isRunning());
}

TEST_F(CloudStorageTest, AGroupedStorageSavesOnlyAChange) {
    openUnansweredPage(R"([{"id":9,"plan":"p","group_id":"A","camera_id":0}])");
    tapText("None");
    tapText("Save");
    pickCamera("None");
    tapText("Save");
    EXPECT_FALSE(isBusy());
    EXPECT_FALSE(isShown("Camera information without modification."));
    pickCamera("Porch");
    tapText("Save");
    EXPECT_TRUE(isBusy());
}

TEST(StorageCamerasTest, TheTypeSaysWhichCamerasAStorageIsFor) {
    const auto camera = [](int type, const std::string& parameters) {
        CameraRecord record;
        record.type = type;
        record.parameters = CameraParameters(parameters);
        return record;
    };
    const CameraRecord cameras[] = {
        camera(IP_CAMERA, "{}"),
        camera(OWN_CAMERA, R"({"serial_number":"phone"})"),
        camera(OWN_CAMERA, R"({"cameraVideoSizes":[],"serial_number":"X1-22-3"})"),
        camera(OWN_CAMERA, R"({"cameraVideoSizes":[],"serial_number":"X12-22-3"})"),
        camera(OWN_CAMERA, R"({"cameraVideoSizes":[],"serial_number":"X1-22-3","video_save_local":1})"),
        camera(OWN_CAMERA, R"({"cameraVideoSizes":[],"serial_number":"X1-22-3","e2ee_storage":true})"),
    };
    const struct {
        const char* type;
        const char* subType;
        const char* group;
        const char* expected; // one character for each camera
    } cases[] = {
        {"Lumvex", "", "", "--xx--"},          {"Mobile", "", "", "-x----"},  {"Lumvex_type", "X1", "", "--x---"},
        {"DID_type", "X1-22-3", "", "--x---"}, {"General", "", "", "xxxx--"}, {"Mobile", "", "A", "xxxx--"},
    };
    for (const auto& each : cases) {
        Subscription storage;
        storage.type = each.type;
        storage.subType = each.subType;
        storage.groupId = each.group;
        std::string found;
        for (const CameraRecord& record : cameras)
            found += isForCamera(storage, record) ? 'x' : '-';
        EXPECT_EQ(found, each.expected) << each.type << each.group;
    }
}

} // namespace
