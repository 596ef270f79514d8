#include "engine/ui/EditBox.h"

#include "engine/core/EventScroll.h"
#include "engine/core/Scene.h"
#include "engine/platform/headless/HeadlessTextField.h"
#include "engine/renderer/Label.h"
#include "engine/ui/EditBoxDelegate.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "tests/support/EngineTest.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace engine::ui;
using testing::ElementsAre;

namespace {

class EditBoxTest : public EngineTest, protected EditBoxDelegate {
protected:
    void SetUp() override {
        EngineTest::SetUp();
        m_scene = Scene::create();
        Director::getInstance()->runWithScene(m_scene);
        m_box = addBox(100);
        m_box->setPlaceholder("e-mail");
        m_box->setDelegate(this);
    }

    EditBox* addBox(float y) {
        EditBox* box = EditBox::create({320, 60}, "none.png");
        box->setPosition({320, y});
        m_scene->addChild(box);
        host().refresh(2);
        return box;
    }

    void tap(const Vec2& point) {
        surface().touchBegan(1, point);
        surface().touchEnded(1, point);
        host().refresh();
    }

    HeadlessTextField& field() { return *surface().getEditedField(); }

    /// What the idle box shows.
    std::string getShownText() const {
        std::string shown;
        for (Node* child : m_box->getChildren())
            if (child->isVisible())
                shown += dynamic_cast<Label&>(*child).getString();
        return shown;
    }

    void editBoxDidBeginEditing(EditBox*) override { m_events.push_back("begin"); }
    void editBoxTextChanged(EditBox*, const std::string& text) override { m_events.push_back(text); }
    void editBoxDidEndEditing(EditBox*) override { m_events.push_back("end"); }
    void editBoxReturn(EditBox* box) override {
        m_events.push_back("return");
        if (m_removesBox)
            box->removeFromParent();
    }

    RefPtr<Scene> m_scene;
    EditBox* m_box = nullptr;
    std::vector<std::string> m_events;
    bool m_removesBox = false;
};

} // namespace

TEST_F(EditBoxTest, ShowsItsTextOrElseThePlaceholder) {
    EXPECT_EQ(getShownText(), "e-mail");
    m_box->setText("abc");
    EXPECT_EQ(getShownText(), "abc");
    m_box->setInputFlag(EditBox::InputFlag::PASSWORD);
    EXPECT_EQ(getShownText(), "●●●");
    m_box->setText("é");
    EXPECT_EQ(getShownText(), "●●");
    m_box->setText("");
    EXPECT_EQ(getShownText(), "e-mail");
}

TEST_F(EditBoxTest, KeepsALongTextInOneLine) {
    m_box->setText("Xy");
    const Size shortSize = m_box->getChildren().at(0)->getContentSize();
    m_box->setText("Xy " + std::string(200, 'm') + "\nm");
    const Size& size = m_box->getChildren().at(0)->getContentSize();
    EXPECT_LE(size.width, 320 - 2 * 16);
    EXPECT_GT(size.width, 200);
    EXPECT_EQ(size.height, shortSize.height);
    EXPECT_TRUE(getShownText().starts_with("Xy mm"));
    EXPECT_TRUE(getShownText().ends_with("m..."));
    m_box->setText("Xy");
    EXPECT_EQ(m_box->getChildren().at(0)->getContentSize(), shortSize);
}

TEST_F(EditBoxTest, LosesTheLineFeedsOfAPastedText) {
    m_box->setText("é!");
    m_box->handleTouch(m_box, Widget::TouchEventType::ENDED);
    field().select(1, 1);
    field().type("a\r\nb\n");
    field().type("c");
    EXPECT_EQ(field().getText(), "éabc!");
    EXPECT_THAT(m_events, ElementsAre("begin", "éab!", "éabc!"));
    field().close();
}

TEST_F(EditBoxTest, ReadsTheTextWithoutTheSpaceAroundIt) {
    const std::pair<const char*, const char*> cases[] = {
        {"  abc \n", "abc"},      {"a b", "a b"}, {" \t\v\f\r\n", ""}, {"", ""}, {"\u00A0a\u00A0", "\u00A0a\u00A0"},
        {"a\uFFFCb\uFFFC", "ab"},
    };
    for (const auto& [text, expected] : cases) {
        m_box->setText(text);
        EXPECT_EQ(m_box->getText(), expected);
    }
}

TEST_F(EditBoxTest, IsEditedInAFieldInItsPlace) {
    m_box->setText("ab");
    tap({187, 608});
    ASSERT_TRUE(surface().getEditedField());
    EXPECT_EQ(getShownText(), "");
    const Rect frame = field().getFrame();
    const float scale = 375.0f / 640;
    EXPECT_NEAR(frame.getMinX(), 160 * scale, 0.1f);
    EXPECT_NEAR(frame.getMaxX(), 480 * scale, 0.1f);
    EXPECT_NEAR(frame.getMinY(), 667 - 130 * scale, 0.5f);
    EXPECT_NEAR(frame.size.height, 60 * scale, 0.1f);

    // It follows the box wherever that goes.
    m_scene->setPosition({0, 64});
    host().refresh();
    EXPECT_NEAR(field().getFrame().getMinY(), frame.getMinY() - 64 * scale, 0.5f);

    field().type("c ");
    field().pressReturn();
    EXPECT_FALSE(surface().getEditedField());
    EXPECT_EQ(getShownText(), "abc ");
    EXPECT_EQ(m_box->getText(), "abc");
    EXPECT_THAT(m_events, ElementsAre("begin", "abc ", "end", "return"));
}

TEST_F(EditBoxTest, EndsTheEditingHoweverTheUserOrTheScreenLeaves) {
    const std::function<void()> ways[] = {
        [&] {
            tap({20, 20});
        },
        [&] { m_box->setVisible(false); },
        [&] { m_box->removeFromParent(); },
    };
    const RefPtr<EditBox> keptBox = m_box;
    for (const auto& leave : ways) {
        m_events.clear();
        m_box->setVisible(true);
        m_box->handleTouch(m_box, Widget::TouchEventType::ENDED);
        EXPECT_TRUE(surface().isKeyboardShown());
        leave();
        EXPECT_FALSE(surface().isKeyboardShown());
        EXPECT_THAT(m_events, ElementsAre("begin", "end", "return"));
    }
}

TEST_F(EditBoxTest, MayBeRemovedByItsDelegate) {
    m_removesBox = true;
    tap({187, 608});
    field().type("x");
    field().pressReturn();
    host().refresh();
    EXPECT_EQ(m_scene->getChildrenCount(), 1); // the camera
    EXPECT_THAT(m_events, ElementsAre("begin", "x", "end", "return"));
}

TEST_F(EditBoxTest, TabGoesOnToTheNextBoxThatTheUserCanReach) {
    const auto place = [this](const char* text, const Vec2& position) {
        EditBox* box = EditBox::create({200, 60}, "none.png");
        box->setText(text);
        box->setPosition(position);
        m_scene->addChild(box);
        return box;
    };
    place("last name", {480, 700});
    place("first name", {160, 705});
    place("city", {160, 500});
    place("hidden", {160, 600})->setVisible(false);
    place("disabled", {480, 600})->setEnabled(false);
    place("covered", {480, 500});
    Layout* cover = Layout::create();
    cover->setContentSize({300, 100});
    cover->setPosition({330, 450});
    cover->setTouchEnabled(true);
    m_scene->addChild(cover);
    m_box->setText("e-mail");
    host().refresh(2);

    m_box->handleTouch(m_box, Widget::TouchEventType::ENDED);
    std::vector<std::string> order;
    const auto tabUntilTheEnd = [&](bool withShift) {
        while (surface().getEditedField()) {
            order.push_back(field().getText());
            field().pressTab(withShift);
            host().refresh();
        }
    };
    field().pressTab(true);
    tabUntilTheEnd(true);
    EXPECT_THAT(order, ElementsAre("city", "last name", "first name"));
    order.clear();
    tap({94, 253}); // the first name
    tabUntilTheEnd(false);
    EXPECT_THAT(order, ElementsAre("first name", "last name", "city", "e-mail"));
    EXPECT_FALSE(surface().isKeyboardShown());
}

TEST_F(EditBoxTest, RefusesAChangeThatMakesTheTextTooLong) {
    struct Case {
        int maxLength;
        const char* text;
        int selectionStart;
        int selectionEnd;
        const char* typed;
        const char* result;
    };
    const Case cases[] = {
        {5, "abcde", 5, 5, "f", "abcde"}, {5, "abcde", 1, 3, "x", "axde"}, {5, "abcde", 1, 3, "xyz", "abcde"},
        {3, "ab", 2, 2, "😀", "ab"},       {4, "ab", 0, 0, "😀", "😀ab"},     {0, "", 0, 0, "a", ""},
        {0, "abc", 0, 1, "", "abc"},      {0, "abc", 0, 3, "", ""},        {-1, "abc", 3, 3, "defghi", "abcdefghi"},
    };
    for (const Case& test : cases) {
        m_box->setMaxLength(test.maxLength);
        m_box->setText(test.text);
        m_box->handleTouch(m_box, Widget::TouchEventType::ENDED);
        m_events.clear();
        field().select(test.selectionStart, test.selectionEnd);
        field().type(test.typed);
        EXPECT_EQ(field().getText(), test.result);
        EXPECT_EQ(m_box->getText(), test.result);
        EXPECT_EQ(m_events.size(), std::string(test.text) == test.result ? 0 : 1);
        field().close();
    }
}

TEST_F(EditBoxTest, SlidesOutOfTheKeyboardsWay) {
    const float scale = 667.0f / 1138;
    EditBox* upperBox = addBox(600);
    surface().setKeyboardFrame({0, 451, 375, 216}, 0.25f); // 368.5 design points high

    upperBox->handleTouch(upperBox, Widget::TouchEventType::ENDED);
    EXPECT_EQ(surface().getLift(), 0);

    // The keyboard that is there already counts for the next box too.
    m_box->handleTouch(m_box, Widget::TouchEventType::ENDED);
    host().refresh(2);
    EXPECT_NEAR(surface().getLift(), 216 - (100 - 30 - 4) * scale, 0.1f);
    EXPECT_EQ(surface().getLiftDuration(), 0.25f);

    field().pressReturn();
    EXPECT_EQ(surface().getLift(), 0);
}

TEST_F(EditBoxTest, OutlivesTheSurface) {
    const RefPtr<EditBox> box = m_box;
    m_scene = nullptr;
    m_box->handleTouch(m_box, Widget::TouchEventType::ENDED);
    endEngine();
}

// ---- In a list

namespace {

/// Shows the upper two of three boxes.
class EditBoxInListTest : public EditBoxTest {
protected:
    void SetUp() override {
        EditBoxTest::SetUp();
        m_box->removeFromParent();
        m_list = ScrollView::create();
        m_list->setContentSize({640, 300});
        m_list->resizeInnerContainer({640, 1000});
        m_list->setPosition(Vec2(0, 400));
        m_scene->addChild(m_list);
        for (const float y : {900.0F, 800.0F, 100.0F}) {
            m_boxes.push_back(EditBox::create({320, 60}, "none.png"));
            m_boxes.back()->setPosition({320, y});
            m_list->addChild(m_boxes.back());
        }
        host().refresh(2);
    }

    void scrollBy(float points) {
        const float notches = points / std::pow(m_list->getContentSize().height, 2.0F / 3);
        m_list->followScroll(EventScroll(EventScroll::Kind::FINGERS, {}, {0, notches}));
        host().refresh(3);
    }
    void click(EditBox* box) {
        box->handleTouch(box, Widget::TouchEventType::ENDED);
        host().refresh(60);
    }
    float getTop(const EditBox* box) const { return m_list->convertToNodeSpace(box->convertToWorldSpace({0, 60})).y; }

    ScrollView* m_list = nullptr;
    std::vector<EditBox*> m_boxes;
};

} // namespace

TEST_F(EditBoxInListTest, EndsTheEditingWhenItIsScrolledOut) {
    click(m_boxes[0]);
    field().type("Berg");
    scrollBy(60);
    EXPECT_TRUE(surface().getEditedField());
    scrollBy(20);
    EXPECT_FALSE(surface().getEditedField());
    EXPECT_EQ(m_boxes[0]->getText(), "Berg");

    click(m_boxes[1]);
    scrollBy(600); // in one leap
    EXPECT_FALSE(surface().getEditedField());
    click(m_boxes[2]);
    scrollBy(-200); // at the lower edge
    EXPECT_FALSE(surface().getEditedField());
}

TEST_F(EditBoxInListTest, ComesIntoViewToBeEdited) {
    scrollBy(100); // half of the first is hidden
    click(m_boxes[0]);
    ASSERT_TRUE(surface().getEditedField());
    EXPECT_NEAR(getTop(m_boxes[0]), 300, 0.1);

    for (int i = 0; i < 2; ++i)
        field().pressReturn();
    host().refresh(60);
    ASSERT_TRUE(surface().getEditedField());
    field().type("last");
    EXPECT_EQ(m_boxes[2]->getText(), "last");
    EXPECT_NEAR(getTop(m_boxes[2]), 60, 0.1);
    field().close();
}
