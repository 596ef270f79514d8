#include "engine/core/NotificationCenter.h"
#include "engine/core/NotificationObserver.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct Listener : Ref {
    void hear(Ref* sender) {
        senders.push_back(sender);
        if (onNotification)
            onNotification();
    }
    std::vector<Ref*> senders;
    std::function<void()> onNotification;
};

void observe(Listener* listener, const std::string& name, Ref* sender) {
    const auto selector = static_cast<NotificationObserver::Selector>(&Listener::hear);
    NotificationCenter::getInstance()->addObserver(
        makeRef<NotificationObserver>(listener, selector, name, sender).get());
}

} // namespace

TEST(NotificationCenterTest, MatchesNamesAndSenders) {
    const auto button = makeRef<Listener>();
    const auto slider = makeRef<Listener>();
    const auto any = makeRef<Listener>();
    const auto ofSlider = makeRef<Listener>();
    const auto ofOtherName = makeRef<Listener>();
    observe(any, "changed", nullptr);
    observe(ofSlider, "changed", slider);
    observe(ofOtherName, "closed", nullptr);

    auto* center = NotificationCenter::getInstance();
    center->postNotification("changed", button);
    center->postNotification("changed", slider);
    center->postNotification("changed");
    EXPECT_EQ(any->senders, (std::vector<Ref*>{button, slider, nullptr}));
    EXPECT_EQ(ofSlider->senders, (std::vector<Ref*>{slider, slider})) << "a post without sender hands out its own";
    EXPECT_TRUE(ofOtherName->senders.empty());
}

TEST(NotificationCenterTest, ObserversAddedDuringAPostWaitForTheNext) {
    const auto first = makeRef<Listener>();
    const auto late = makeRef<Listener>();
    observe(first, "changed", nullptr);
    first->onNotification = [&] {
        first->onNotification = nullptr;
        observe(late, "changed", nullptr);
    };
    NotificationCenter::getInstance()->postNotification("changed");
    EXPECT_EQ(late->senders.size(), 0u);
    NotificationCenter::getInstance()->postNotification("changed");
    EXPECT_EQ(late->senders.size(), 1u);
}
