#include "app/ui/widgets/PopEditBox.h"

#include "app/ui/widgets/SelectItem.h"
#include "engine/platform/headless/HeadlessTextField.h"
#include "engine/ui/Button.h"
#include "engine/ui/DoubleClick.h"
#include "engine/ui/EditBox.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

constexpr Vec2 BACK{50, 1058};
constexpr Vec2 SHOW_PASSWORD{100, 808};

class PopEditBoxTest : public ShellTest {
protected:
    void open(const std::string& text, PopEditBox::Input input) {
        PopEditBox::show(
            *scene, [this](std::string result) { results.push_back(std::move(result)); }, text, "", "A hint", input);
        host().refresh(3);
    }
    PopEditBox* page() const { return findChild<PopEditBox>(*scene); }
    ui::EditBox* box() const { return findChild<ui::EditBox>(*page()); }

    std::vector<std::string> results;

private:
    template <typename T>
    static T* findChild(const Node& parent) {
        for (Node* child : parent.getChildren())
            if (auto* found = dynamic_cast<T*>(child))
                return found;
        return nullptr;
    }
};

} // namespace

TEST_F(PopEditBoxTest, ReturnHandsTheTextOverAndCloses) {
    open("Door", PopEditBox::Input::TEXT);
    ASSERT_TRUE(surface().getEditedField()); // by itself
    surface().getEditedField()->type("Porch");
    surface().getEditedField()->pressReturn();
    host().refresh(2);
    ASSERT_EQ(results.size(), 1u);
    EXPECT_NE(results[0].find("Porch"), std::string::npos);
    EXPECT_TRUE(page());
    host().refresh(25);
    EXPECT_FALSE(page());
    EXPECT_EQ(results.size(), 1u);
}

TEST_F(PopEditBoxTest, BackHandsNothingOver) {
    open("Door", PopEditBox::Input::TEXT);
    press(BACK);
    host().refresh(30); // a slow finger
    lift();
    host().refresh(30);
    EXPECT_FALSE(page());
    EXPECT_TRUE(results.empty());
}

TEST_F(PopEditBoxTest, BackKeyHandsNothingOver) {
    open("Door", PopEditBox::Input::TEXT);
    surface().getEditedField()->type("Porch");
    surface().keyReleased(EventKeyboard::KeyCode::BACK);
    host().refresh(30);
    EXPECT_FALSE(page());
    EXPECT_TRUE(results.empty());
}

TEST_F(PopEditBoxTest, ADoubleClickOnWhatOpensItLeavesItOpen) {
    ui::dropStrayDoubleClicks();
    ui::Button* row = ui::Button::create();
    row->setNineSliceEnabled(true);
    row->setContentSize({640, 100});
    row->setPosition(Vec2(320, 300));
    row->setClickCallback([this](Ref*) {
        PopEditBox::show(
            *scene, [this](std::string result) { results.push_back(std::move(result)); }, "Door", "", "",
            PopEditBox::Input::TEXT);
    });
    scene->addChild(row);
    tap({320, 300});
    host().refresh(6);
    ASSERT_TRUE(surface().getEditedField());
    tap({320, 300});
    host().refresh(30);
    ASSERT_TRUE(page());
    EXPECT_TRUE(results.empty());
    ASSERT_TRUE(surface().getEditedField());
    surface().getEditedField()->type("Porch");

    tap({320, 300}); // beside the box: that's it
    host().refresh(30);
    EXPECT_FALSE(page());
    ASSERT_EQ(results.size(), 1U);
    EXPECT_NE(results[0].find("Porch"), std::string::npos);
}

TEST_F(PopEditBoxTest, PasswordCanBeShownAndGoesOnBeingEdited) {
    open("añb", PopEditBox::Input::VIEWABLE_PASSWORD);
    EXPECT_EQ(box()->getPlaceholder(), "●●●●"); // one for each byte
    surface().getEditedField()->type("c");
    const std::string typed = box()->getText();
    for (int i = 0; i < 2; ++i) {
        const RefPtr<ui::EditBox> before = box();
        tap(SHOW_PASSWORD);
        host().refresh(30);
        ASSERT_TRUE(page());
        EXPECT_NE(box(), before);
        EXPECT_EQ(box()->getText(), typed);
        EXPECT_TRUE(surface().getEditedField());
    }
    EXPECT_TRUE(results.empty());
}
