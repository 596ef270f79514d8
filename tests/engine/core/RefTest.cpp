#include "engine/core/AutoreleasePool.h"
#include "engine/core/Map.h"
#include "engine/core/PoolManager.h"
#include "engine/core/RefPtr.h"
#include "engine/core/Vector.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

/// Counts the living and may do something while it dies.
class Probe : public Ref {
public:
    explicit Probe(int& living, std::function<void()> onDeath = {}) : m_living(living), m_onDeath(std::move(onDeath)) {
        ++m_living;
    }
    ~Probe() override {
        --m_living;
        if (m_onDeath)
            m_onDeath();
    }

private:
    int& m_living;
    std::function<void()> m_onDeath;
};

class RefTest : public testing::Test {
protected:
    ~RefTest() override { PoolManager::destroyInstance(); }

    Probe* create(std::function<void()> onDeath = {}) {
        return makeRef<Probe>(m_living, std::move(onDeath)).autorelease();
    }
    static void endFrame() { PoolManager::getInstance()->getCurrentPool()->clear(); }

    int m_living = 0;
};

} // namespace

TEST_F(RefTest, FrameEndDropsWhatNobodyKept) {
    create();
    RefPtr<Probe> kept = create();
    EXPECT_EQ(kept->getReferenceCount(), 2u);
    endFrame();
    EXPECT_EQ(m_living, 1);
    EXPECT_EQ(kept->getReferenceCount(), 1u);
    kept = nullptr;
    EXPECT_EQ(m_living, 0);
}

TEST_F(RefTest, ObjectsAutoreleasedDuringAClearWaitForTheNext) {
    create([this] { create(); });
    endFrame();
    EXPECT_EQ(m_living, 1);
    endFrame();
    EXPECT_EQ(m_living, 0);
}

TEST_F(RefTest, ShutdownReleasesWhatDyingObjectsLeaveBehind) {
    create([this] { create([this] { create(); }); });
    PoolManager::destroyInstance();
    EXPECT_EQ(m_living, 0);
}

TEST_F(RefTest, PointerAssignmentMayDestroyTheOwnerOfTheNewObject) {
    RefPtr<Probe> inner = makeRef<Probe>(m_living);
    Probe* raw = inner;
    // The outer object holds the only reference to the inner one.
    RefPtr<Probe> pointer = makeRef<Probe>(m_living, [inner = std::move(inner)] {});
    pointer = raw;
    EXPECT_EQ(m_living, 1);
    EXPECT_EQ(pointer->getReferenceCount(), 1u);
}

TEST_F(RefTest, VectorHoldsEachElementOnce) {
    Vector<Probe*> vector;
    for (int i = 0; i < 3; ++i)
        vector.pushBack(create());
    endFrame();
    EXPECT_EQ(m_living, 3);

    Vector<Probe*> copy = vector;
    EXPECT_EQ(vector[0]->getReferenceCount(), 2u);
    vector = copy;
    copy = std::move(vector);
    EXPECT_EQ(copy[0]->getReferenceCount(), 1u);

    copy.replace(1, copy[1]);
    EXPECT_EQ(m_living, 3) << "replaced by itself, an element must survive";
    Probe* last = copy.back();
    copy.erase(0);
    EXPECT_EQ(copy.getIndex(last), 1);
    copy.eraseObject(last);
    EXPECT_EQ(m_living, 1);
    copy.clear();
    EXPECT_EQ(m_living, 0);
}

TEST_F(RefTest, VectorMayBeUsedByItsDyingElements) {
    Vector<Probe*> vector;
    const auto addAnother = [&] { vector.pushBack(create()); };
    vector.pushBack(create(addAnother));
    vector.pushBack(create(addAnother));
    endFrame();
    vector.clear();
    EXPECT_EQ(vector.size(), 2u);
    vector.clear();
    endFrame();
    EXPECT_EQ(m_living, 0);
}

TEST_F(RefTest, MapHoldsEachValueOnce) {
    Map<std::string, Probe*> map;
    map.insert("a", create());
    map.insert("b", create());
    endFrame();

    map.insert("a", map.at("a"));
    EXPECT_EQ(m_living, 2) << "inserted again, a value must survive";
    map.insert("a", create());
    endFrame();
    EXPECT_EQ(m_living, 2);

    const Map<std::string, Probe*> copy = map;
    EXPECT_EQ(map.erase("a"), 1u);
    EXPECT_EQ(map.erase("a"), 0u);
    EXPECT_EQ(map.at("a"), nullptr);
    EXPECT_EQ(copy.at("a")->getReferenceCount(), 1u);
    map.clear();
    EXPECT_EQ(m_living, 2);
}
