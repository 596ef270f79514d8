#include "app/ui/widgets/ItemMutilSelectOneListStd.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/ItemSelectListStd.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/SelectItem.h"
#include "engine/ui/Text.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

constexpr Vec2 ROW{320, 50};
constexpr Vec2 BESIDE{320, 1130};

class SettingsRowsTest : public ShellTest {
protected:
    template <typename Row>
    Row* add(Row* row) {
        scene->addChild(row);
        host().refresh();
        return row;
    }

    /// The texts of a row, in the order of its children.
    static std::vector<ui::Text*> texts(const Node* row) {
        std::vector<ui::Text*> found;
        for (Node* child : row->getChildren())
            if (auto* text = dynamic_cast<ui::Text*>(child))
                found.push_back(text);
        return found;
    }
};

} // namespace

TEST_F(SettingsRowsTest, ChoiceIsTheNearestThatThereIs) {
    const struct {
        std::vector<std::string> choices;
        int index;
        int selected;
    } CASES[] = {{{"a", "b", "c"}, -3, 0}, {{"a", "b", "c"}, 9, 2}, {{"a", "b", "c"}, 1, 1}, {{}, 0, -1}};
    for (const auto& [choices, index, selected] : CASES) {
        const ItemSelectListStd* row = ItemSelectListStd::create("Title", choices, index);
        EXPECT_EQ(row->getSelectedIndex(), selected);
        EXPECT_EQ(texts(row).back()->getString(), selected < 0 ? "Title" : choices[static_cast<std::size_t>(selected)]);
        EXPECT_EQ(row->isTouchEnabled(), selected >= 0);
    }
}

TEST_F(SettingsRowsTest, ChoiceListTellsTheRowThatIsStillThere) {
    int calls = 0;
    ItemSelectListStd* row = add(ItemSelectListStd::create("Title", {"a", "b", "c"}, 1, [&calls](Ref*) { ++calls; }));
    tap(ROW);
    host().refresh(2);
    tap(BESIDE);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(row->getSelectedIndex(), 1);

    tap(ROW);
    host().refresh(2);
    tap({320, 569 - 70});
    host().refresh(20);
    EXPECT_EQ(calls, 2);
    EXPECT_EQ(row->getSelectedIndex(), 2);

    tap(ROW);
    host().refresh(2);
    row->removeFromParent();
    tap(BESIDE);
    EXPECT_EQ(calls, 2);
}

TEST_F(SettingsRowsTest, ValueLeavesTheTitleFree) {
    std::vector<std::string> heard;
    ItemPopEditBox* row = add(ItemPopEditBox::create("Address", ""));
    row->addEventListener([&heard](const std::string& value) { heard.push_back(value); });
    const std::string value = "a.very.long.address.of.somebody@lindqvist.example";
    row->setValue(value);
    const auto title = texts(row).front();
    const auto shown = texts(row).back();
    EXPECT_TRUE(shown->getString().ends_with("...")) << shown->getString();
    EXPECT_GT(shown->getLeftEdge(), title->getRightEdge());

    row->setValue("äb");
    row->setPasswordMode(true);
    EXPECT_EQ(shown->getString(), "●●●");
    EXPECT_EQ(heard, (std::vector<std::string>{value, "äb", "äb"}));
}

TEST_F(SettingsRowsTest, SwitchFlipsBeforeItTells) {
    std::vector<bool> states;
    add(ItemSwitchButtonStd::create("Title", true, [&states](Ref* row) {
        states.push_back(static_cast<ItemSwitchButtonStd*>(row)->getSwitch()->isSelected());
    }));
    tap({560, 50});
    tap({560, 50});
    tap({100, 50}); // the title
    EXPECT_EQ(states, (std::vector{false, true}));
}

TEST_F(SettingsRowsTest, SeveralChoices) {
    int calls = 0;
    ItemMutilSelectOneListStd* row =
        add(ItemMutilSelectOneListStd::create("Title", [&calls](Ref*) { ++calls; }, {"a", "b"}, {{}, {}}, {0, 1}, {1}));
    tap(ROW);
    host().refresh(2);
    const float top = 0.9f * (1138 - 80);
    tap({320, top - 50});  // tick the first
    tap({320, top - 250}); // "Done"
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(row->getSelected(), (std::vector{0, 1}));
}
