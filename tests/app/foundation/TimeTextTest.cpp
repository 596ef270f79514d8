#include "app/foundation/TimeText.h"

#include <cstdlib>
#include <ctime>
#include <gtest/gtest.h>

TEST(TimeTextTest, FormatsLocalTimeWithItsFraction) {
    ::setenv("TZ", "Asia/Tokyo", 1);
    ::tzset();
    EXPECT_EQ(formatDateTimeSeconds(1, 0, 0), "1970-01-01 09:00:01");
    EXPECT_EQ(formatDateTimeSeconds(1, 0, 1), "1970-01-01 09:00:01");
    EXPECT_EQ(formatDateTimeSeconds(1500, 3, 0), "1970-01-01 09:00:01");
    EXPECT_EQ(formatDateTimeSeconds(1005, 3, 1), "1970-01-01 09:00:01 005");
    EXPECT_EQ(formatDateTimeSeconds(1000005, 6, 1), "1970-01-01 09:00:01 000005");
    EXPECT_EQ(formatDateTimeSeconds(105, 2, 1), "1970-01-01 09:00:01 5");
}
