#include "app/net/account/NamedTimeouts.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class NamedTimeoutsTest : public testing::Test {
protected:
    std::function<void()> note(const std::string& text) {
        return [this, text] { m_calls.push_back(text); };
    }

    NamedTimeouts m_timeouts;
    std::vector<std::string> m_calls;
};

TEST_F(NamedTimeoutsTest, RunOnceWhenTheirTimeIsOver) {
    m_timeouts.set("a", note("a"), 3);
    m_timeouts.update(3);
    EXPECT_TRUE(m_calls.empty());
    m_timeouts.update(0.1F);
    m_timeouts.update(5);
    EXPECT_THAT(m_calls, ElementsAre("a"));
}

TEST_F(NamedTimeoutsTest, AreCancelledOneByOne) {
    m_timeouts.set("a", note("first"), 1);
    m_timeouts.set("a", note("second"), 1);
    m_timeouts.cancel("b");
    m_timeouts.cancel("a");
    m_timeouts.update(2);
    EXPECT_THAT(m_calls, ElementsAre("second"));
}

TEST_F(NamedTimeoutsTest, MaySetAndCancelOthers) {
    m_timeouts.set(
        "a",
        [this] {
            m_calls.push_back("a");
            m_timeouts.cancel("b");
            m_timeouts.set("c", note("c"), 0);
        },
        1);
    m_timeouts.set("b", note("b"), 1);
    m_timeouts.update(2);
    EXPECT_THAT(m_calls, ElementsAre("a"));
    m_timeouts.update(0.1F);
    EXPECT_THAT(m_calls, ElementsAre("a", "c"));
}

} // namespace
