#include "engine/core/ComponentContainer.h"

#include "engine/core/Component.h"
#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"

using namespace engine;

namespace {

struct Recorder : Component {
    explicit Recorder(const std::string& name) { m_name = name; }

    void onEnter() override { record("enter"); }
    void onExit() override { record("exit"); }
    void onAdd() override { record("add"); }
    void onRemove() override { record("remove"); }
    void update(float) override { record("update"); }

    void record(const char* event) {
        EXPECT_NE(getOwner(), nullptr) << event;
        events.push_back(event);
        if (then)
            then();
    }

    std::vector<std::string> events;
    std::function<void()> then;
};

class ComponentContainerTest : public testing::Test {
protected:
    RefPtr<Node> m_node = Node::create();
    ComponentContainer m_container{m_node};
    RefPtr<Recorder> m_first = makeRef<Recorder>("first");
    RefPtr<Recorder> m_second = makeRef<Recorder>("second");
};

} // namespace

TEST_F(ComponentContainerTest, TellsAComponentOfItsLife) {
    EXPECT_FALSE(m_container.remove(m_first)) << "never used";
    ASSERT_TRUE(m_container.add(m_first));
    EXPECT_EQ(m_container.get("first"), m_first.get());
    m_container.onEnter();
    m_first->setEnabled(false); // is updated all the same
    m_container.visit(0.1f);
    m_container.onExit();
    EXPECT_TRUE(m_container.remove("first"));
    EXPECT_EQ(m_first->events, (std::vector<std::string>{"add", "enter", "update", "exit", "remove"}));
    EXPECT_EQ(m_first->getOwner(), nullptr);
    EXPECT_EQ(m_first->getReferenceCount(), 1u);
    EXPECT_TRUE(m_container.isEmpty());

    EXPECT_FALSE(m_container.remove("first"));
    EXPECT_TRUE(m_container.remove(m_first)) << "absent, but the container has been in use";
}

TEST_F(ComponentContainerTest, KeepsTheFirstOfAName) {
    auto namesake = makeRef<Recorder>("first");
    m_container.add(m_first);
    EXPECT_FALSE(m_container.add(namesake));
    EXPECT_EQ(namesake->getOwner(), nullptr);
    m_container.remove(namesake);
    EXPECT_EQ(m_container.get("first"), m_first.get());
}

TEST_F(ComponentContainerTest, ComponentsMayRemoveEachOther) {
    m_container.add(m_first);
    m_container.add(m_second);
    m_first->events.clear();
    m_second->events.clear();
    m_first->then = [this] { m_container.removeAll(); };
    m_second->then = m_first->then;
    m_container.visit(0.1f);
    // Whichever was first in the table removed both.
    const auto updated = [](const Recorder* recorder) { return recorder->events.front() == "update"; };
    EXPECT_NE(updated(m_first), updated(m_second));
    for (const Recorder* recorder : {m_first.get(), m_second.get()}) {
        EXPECT_EQ(recorder->events.back(), "remove");
        EXPECT_EQ(recorder->events.size(), updated(recorder) ? 2u : 1u);
        EXPECT_EQ(recorder->getOwner(), nullptr);
    }
}

TEST_F(ComponentContainerTest, DestructionReleasesWithoutACall) {
    {
        ComponentContainer container(m_node);
        container.add(m_first);
    }
    EXPECT_EQ(m_first->events, std::vector<std::string>{"add"});
    EXPECT_EQ(m_first->getReferenceCount(), 1u);
}
