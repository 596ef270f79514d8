#include "engine/core/IMEDispatcher.h"

#include "engine/core/IMEDelegate.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

std::vector<std::string> calls;

std::vector<std::string> takeCalls() {
    return std::exchange(calls, {});
}

class Field : public IMEDelegate {
public:
    explicit Field(std::string name) : m_name(std::move(name)) {}

    bool canAttachWithIME() override { return note("can attach"), attachable; }
    void didAttachWithIME() override { note("did attach"); }
    bool canDetachWithIME() override { return note("can detach"), detachable; }
    void didDetachWithIME() override { note("did detach"); }
    void insertText(const char* text, std::size_t length) override { note("insert " + std::string(text, length)); }
    void deleteBackward() override { note("delete"); }
    void keyboardWillShow(IMEKeyboardNotificationInfo&) override {
        note("will show");
        if (onKeyboard)
            onKeyboard();
    }

    bool attachable = true;
    bool detachable = true;
    std::function<void()> onKeyboard;

private:
    void note(const std::string& call) { calls.push_back(m_name + " " + call); }

    std::string m_name;
};

TEST(IMEDispatcherTest, HandsTheKeyboardOverOnlyWhenBothAgree) {
    Field a("a");
    Field b("b");
    EXPECT_TRUE(a.attachWithIME());
    EXPECT_THAT(takeCalls(), ElementsAre("a can attach", "a did attach"));

    a.detachable = false;
    EXPECT_FALSE(b.attachWithIME());
    EXPECT_FALSE(a.detachWithIME());
    EXPECT_THAT(takeCalls(), ElementsAre("a can detach", "a can detach"));

    a.detachable = true;
    b.attachable = false;
    EXPECT_FALSE(b.attachWithIME());
    EXPECT_FALSE(b.detachWithIME());
    EXPECT_THAT(takeCalls(), ElementsAre("a can detach", "b can attach"));

    b.attachable = true;
    EXPECT_TRUE(b.attachWithIME());
    EXPECT_THAT(takeCalls(), ElementsAre("a can detach", "b can attach", "a did detach", "b did attach"));
    EXPECT_TRUE(b.attachWithIME());
    EXPECT_THAT(takeCalls(), ElementsAre("b can detach", "b can attach", "b did detach", "b did attach"));
}

TEST(IMEDispatcherTest, TypesIntoTheAttachedDelegate) {
    IMEDispatcher* dispatcher = IMEDispatcher::getInstance();
    Field other("other");
    auto field = std::make_unique<Field>("field");
    field->attachWithIME();
    takeCalls();

    dispatcher->dispatchInsertText("abc", 2);
    dispatcher->dispatchInsertText("", 0);
    dispatcher->dispatchInsertText(nullptr, 1);
    dispatcher->dispatchDeleteBackward();
    EXPECT_THAT(takeCalls(), ElementsAre("field insert ab", "field delete"));

    field.reset();
    dispatcher->dispatchInsertText("abc", 3);
    dispatcher->dispatchDeleteBackward();
    EXPECT_THAT(takeCalls(), IsEmpty());
}

TEST(IMEDispatcherTest, KeyboardNoticeMayDestroyADelegate) {
    auto oldest = std::make_unique<Field>("oldest");
    auto middle = std::make_unique<Field>("middle");
    auto newest = std::make_unique<Field>("newest");
    IMEDispatcher::getInstance()->addDelegate(oldest.get()); // known already
    newest->onKeyboard = [&] { middle.reset(); };

    IMEKeyboardNotificationInfo info;
    IMEDispatcher::getInstance()->dispatchKeyboardWillShow(info);
    EXPECT_THAT(takeCalls(), ElementsAre("newest will show", "oldest will show"));
}

} // namespace
