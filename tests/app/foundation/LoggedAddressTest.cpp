#include "app/foundation/LoggedAddress.h"

#include <gtest/gtest.h>

#include <utility>

namespace {

TEST(LoggedAddressTest, HidesCredentials) {
    for (const auto& [text, shown] :
         {std::pair{"rtsp://u:p@host/live", "rtsp://***:***@host/live"},
          {"rtsp://u:p@s/:w@host/", "rtsp://***:***@host/"},
          {"'http://a:b@c': refused, 'http://d/e'", "'http://***:***@c': refused, 'http://d/e'"},
          {"http://host/path and a@b", "http://host/path and a@b"},
          {"rtsp://host:554/user=admin&password=x&channel=1.sdp: refused",
           "rtsp://host:554/user=***&password=***&channel=*** refused"},
          {"rtsp://u:p@host/cam?loginpas=x_1", "rtsp://***:***@host/cam?loginpas=***"},
          {"rtsp://host/user=admin&password=x@1", "rtsp://***"},
          {"rtsp://u:p=x@host/live", "rtsp://***"}})
        EXPECT_EQ(hideCredentials(text), shown);
}

} // namespace
