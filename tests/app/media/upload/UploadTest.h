#pragma once

#include "app/net/AccountData.h"
#include "tests/app/media/upload/EncryptedCamera.h"
#include "tests/support/ServiceStores.h"
#include "tests/support/TestClient.h"

#include <gmock/gmock.h>

#include <fstream>
#include <iterator>

/// A client that is signed in, and the stores for its recordings.
class UploadTest : public testing::Test {
protected:
    static constexpr int CAMERA = 57;

    UploadTest() {
        useStoresOf(service);
        // Cameras record at any hour. The household's own schedules would let a test pass only at some times of day.
        service.follow(answerTo(FrameCommand::SCHEDULE_LIST, R"("change":{"data":[]})"));
    }

    void signIn(const std::string& email = "nora@lindqvist.example", const std::string& password = "lighthouse7") {
        ASSERT_TRUE(client.signIn(email, password));
        ASSERT_TRUE(client.turnUntil([] { return !AccountData::getInstance()->getCloudPlans().empty(); }));
    }

    /// Gives the camera a storage.
    static void subscribe(const std::string& plan) {
        AccountData::getInstance()->parseSubscriptions(R"({"status":1,"list":[{"id":301,"camera_id":57,"plan":")" +
                                                       plan + R"("}]})");
    }

    /// The stores do so with all that they are asked for.
    void refuseAll() {
        std::string statuses = "503";
        for (int i = 0; i < 100; ++i)
            statuses += ",503";
        service.follow(R"({"do":"stores","refuse":[)" + statuses + "]}");
    }

    static ServiceProcess::Condition isEvent(const std::string& event) {
        return [event](const Json::Value& entry) { return entry["event"] == event; };
    }
    bool waitForFrame(FrameCommand command, std::size_t count = 1) {
        return service.waitForFrame(command, count, [this] { client.turn(); });
    }
    /// To a request of the client. Who minds it has taken it.
    bool waitForReply(FrameCommand command, std::size_t count = 1) {
        return client.turnUntil([&] { return client.countFrames(command) >= count; });
    }
    /// Those of the notices about recordings.
    Json::Value notice(std::size_t index) const {
        return service.frames(FrameCommand::UPLOADED_FILE).at(index)["body"];
    }
    std::vector<std::string> failures() const {
        std::vector<std::string> texts;
        for (const auto& frame : service.frames(FrameCommand::NET_ERROR))
            texts.push_back(frame["text"].asString());
        return texts;
    }

    /// What the stores took.
    ServiceProcess::Entries stored() const { return service.entries(isEvent("stored")); }
    static std::vector<std::uint32_t> pictureTimes(const Json::Value& stored) {
        std::ifstream file(stored["file"].asString(), std::ios::binary);
        return readPictureTimes({std::istreambuf_iterator<char>(file), {}}, AccountData::getInstance()->getServerKey());
    }

    TemporaryHome home;
    ServiceProcess service;
    TestClient client{home, service.address()};
};
