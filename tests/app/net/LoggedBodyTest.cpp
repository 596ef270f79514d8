#include "app/net/LoggedBody.h"

#include "app/net/FrameCommands.h"
#include "app/net/FrameFormat.h"

namespace {

TEST(LoggedBodyTest, HidesSecretsAtAnyDepth) {
    const std::string body =
        R"({"name":"Door","Password":"a1","list":[{"stream_token":5,"id":7}],)"
        R"("authInfo":{"x":"a1"},"value":"a1","SecretAccessKey":"a1","parameters":"{\"ftp_password\":\"a1\"}"})";
    EXPECT_EQ(loggedBody(body, FRAME_AES), R"({"Password":"***","SecretAccessKey":"***","authInfo":"***",)"
                                           R"("list":[{"id":7,"stream_token":"***"}],"name":"Door",)"
                                           R"("parameters":{"ftp_password":"***"},"value":"***"})");
}

TEST(LoggedBodyTest, HidesWhoTheUsersAre) {
    const std::string body =
        R"({"userList":[{"id":12,"role":"admin","first_name":"Nora","last_name":"Lindqvist",)"
        R"("username":"nora","email":"a@b.example","contact_email":"a@b.example","mobile":"+46 70",)"
        R"("phone":""}]})";
    EXPECT_EQ(loggedBody(body, FRAME_AES),
              R"({"userList":[{"contact_email":"***","email":"***","first_name":"***","id":12,"last_name":"***",)"
              R"("mobile":"***","phone":"***","role":"admin","username":"***"}]})");
}

TEST(LoggedBodyTest, HidesSecretsInAddresses) {
    const std::string body = R"({"message":"Could not open rtsp://a:b@c/d","parameters":"{\"videoAddress\":)"
                             R"(\"/user=a&password=b\",\"snapshot_url\":\"http://a:b@c/d?pwd=b\"}"})";
    EXPECT_EQ(loggedBody(body, FRAME_AES), R"({"message":"Could not open rtsp://***:***@c/d","parameters":)"
                                           R"({"snapshot_url":"http://***:***@c/d?pwd=***",)"
                                           R"("videoAddress":"/user=***&password=***"}})");
}

TEST(LoggedBodyTest, LeavesOutWhatItCanNotJudge) {
    EXPECT_EQ(loggedBody(R"({"email":"a@b.example"})", FRAME_RSA), "");
    EXPECT_EQ(loggedBody("password=a1", FRAME_PLAIN), "");
}

TEST(FrameCommandsTest, NamesTheCodes) {
    EXPECT_EQ(frameCmdName(FrameCommand::NET_ERROR), "FRAME_CMD_NET_ERROR");
    EXPECT_EQ(frameCmdName(FrameCommand::IAM_GET_KEY), "FRAME_CMD_IAM_GET_KEY");
    EXPECT_EQ(frameCmdName(FrameCommand::OAUTH_LOGIN), "FRAME_CMD_UNKNOW(0x10)");
    EXPECT_EQ(frameCmdTypeName(1), "FRAME_CMD_RES");
    EXPECT_EQ(frameCmdTypeName(2), "FRAME_CMD_UNKNOW(0x02)");
}

} // namespace
