#include "app/net/SentRequests.h"

#include <gtest/gtest.h>

namespace {

constexpr int CLIENT = 4660;
constexpr int CAMERA = 9;
constexpr int OTHER_CAMERA = 11;
constexpr int STRANGER = 12; // asked by the service for the client
constexpr auto EDIT = FrameCommand::CAMERA_EDIT;

class SentRequestsTest : public testing::Test {
protected:
    SentRequestsTest() {
        requests.add(EDIT, CAMERA, 20);
        requests.add(FrameCommand::CAMERA_GET, SERVER_ADDR_ID, 21);
        requests.add(EDIT, OTHER_CAMERA, 22);
        requests.add(EDIT, SERVER_ADDR_ID, 23);
    }

    FrameFields settle(int source, int number, FrameCommand command = EDIT) {
        FrameFields reply = {static_cast<unsigned>(number), static_cast<unsigned>(source), CLIENT, command,
                             FRAME_REPLY};
        settled = requests.settle(reply);
        return reply;
    }

    SentRequests requests;
    std::optional<int> settled; // by the last reply
};

TEST_F(SentRequestsTest, OnlyOneThatWaitsAndHasTheSameCommandCanBeMeant) {
    const struct {
        int source;
        int number;
        std::uint32_t named;
        std::optional<int> settled;
    } replies[] = {
        {STRANGER, 23, UNKNOWN_REQUEST, 20},
        {CLIENT, 23, 23, 23},
        {SERVER_ADDR_ID, 23, UNKNOWN_REQUEST, 22}, // it counts for itself, and has come to this by chance
        {SERVER_ADDR_ID, 22, UNKNOWN_REQUEST, std::nullopt},
    };
    for (const auto& reply : replies) {
        EXPECT_EQ(settle(reply.source, reply.number).sequence, reply.named) << reply.number;
        EXPECT_EQ(settled, reply.settled);
    }
    EXPECT_EQ(settle(SERVER_ADDR_ID, 21, FrameCommand::CAMERA_GET).sequence, 21U);
}

TEST_F(SentRequestsTest, ADeviceAnswersOnlyWhatItWasAsked) {
    EXPECT_EQ(settle(OTHER_CAMERA, 20).sequence, static_cast<unsigned>(UNKNOWN_REQUEST));
    EXPECT_EQ(settled, 22);
    EXPECT_EQ(settle(CAMERA, 20).sequence, 20U);
}

TEST_F(SentRequestsTest, TheServiceMayCallItselfWhatItLikes) {
    requests.add(EDIT, CLIENT, 24); // a viewer that was a camera asks that
    for (const int name : {SERVER_ADDR_ID, 0, CLIENT, 1}) {
        EXPECT_EQ(static_cast<int>(settle(name, 1).source), SERVER_ADDR_ID) << name;
        // Uploads know theirs by the number only.
        requests.add(FrameCommand::GET_UPLOAD_ADDRESS, SERVER_ADDR_ID, 25);
        EXPECT_EQ(settle(name, 25, FrameCommand::GET_UPLOAD_ADDRESS).sequence, 25U) << name;
    }
    EXPECT_EQ(settle(CAMERA, 1).source, static_cast<unsigned>(CAMERA));
}

TEST_F(SentRequestsTest, NothingIsAnsweredOnAnotherConnection) {
    requests.forgetAll();
    EXPECT_EQ(settle(CAMERA, 20).sequence, static_cast<unsigned>(UNKNOWN_REQUEST));
    EXPECT_EQ(settled, std::nullopt);
}

} // namespace
