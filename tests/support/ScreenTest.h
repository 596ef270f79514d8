#pragma once

#include "app/account/LoginScene.h"
#include "app/net/AccountData.h"
#include "app/net/ClientKeys.h"
#include "app/net/DeviceMode.h"
#include "app/ui/widgets/LoadingLayer.h"
#include "engine/core/ProtectedNode.h"
#include "engine/platform/headless/HeadlessTextField.h"
#include "engine/renderer/Label.h"
#include "engine/ui/ScrollView.h"
#include "tests/support/FingerTest.h"
#include "tests/support/LaunchValues.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TemporaryHome.h"

#include <algorithm>
#include <chrono>
#include <functional>
#include <string>
#include <thread>
#include <utility>
#include <vector>

/// The program's screens as a user meets them: someone reads, taps and types, and the service answers. The test shows
/// the first screen. The connection starts with what first needs it.
class ScreenTest : private TemporaryHome, public FingerTest {
protected:
    ScreenTest() {
        setLaunchValues();
        WritablePath = path();
        PlatformName = "iphone";
        OsName = "ios";
        GatewayHost = GatewayAddress = service.address();
        makeClientKeys();
    }

    static engine::Scene* screen() { return engine::Director::getInstance()->getRunningScene(); }

    void show(engine::Scene* next) {
        engine::Director::getInstance()->replaceScene(next);
        host().refresh(2);
    }

    /// Frames at about the speed of a display, for as long as the condition doesn't hold.
    bool turnUntil(const std::function<bool()>& condition, std::chrono::seconds limit = std::chrono::seconds(60)) {
        const auto end = std::chrono::steady_clock::now() + limit;
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end)
                return false;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            host().refresh();
        }
        return true;
    }

    // What the user sees

    static std::vector<std::string> texts() {
        std::vector<std::string> found;
        visitLabels(*screen(), [&found](engine::Label& label) {
            if (!label.getString().empty())
                found.push_back(label.getString());
        });
        return found;
    }
    static bool isShown(const std::string& text) { return findLabel(text) != nullptr; }
    bool waitForText(const std::string& text) {
        return turnUntil([&text] { return isShown(text); });
    }
    /// The page waits, and can't be used meanwhile.
    static bool isBusy() { return hasBusyPage(*screen()); }

    /// No text may be cut off by the screen or its button, or run into another.
    static void expectTidyTexts() {
        std::vector<std::pair<std::string, engine::Rect>> placed;
        visitLabels(*screen(), [&placed](engine::Label& label) {
            if (label.getString().empty())
                return;
            const engine::Rect rect = placeOf(label);
            if (const engine::Node* parent = label.getParent(); parent && parent->getContentSize().width > 0)
                EXPECT_GE(placeOf(*parent).size.width, rect.size.width) << label.getString();
            EXPECT_GE(rect.getMinX(), 0) << label.getString();
            EXPECT_LE(rect.getMaxX(), VisibleWidth) << label.getString();
            if (!findList(label)) // there the rest comes up with a swipe
                EXPECT_GE(rect.getMinY(), 0) << label.getString();
            for (const auto& [text, other] : placed)
                EXPECT_FALSE(rect.intersectsRect(other)) << label.getString() << " and " << text;
            placed.emplace_back(label.getString(), rect);
        });
    }

    /// Runs `look` with each kind of writing, on a phone of the usual height and on a short one.
    static void onEveryPhone(const std::function<void()>& look) {
        for (const int language : {LanguageManager::ENGLISH, LanguageManager::JAPANESE, LanguageManager::CHINESE}) {
            for (const float height : {1138, 960}) {
                SCOPED_TRACE(std::to_string(language) + " at " + std::to_string(height));
                setLaunchValues(language);
                VisibleSize.height = VisibleHeight = height;
                HeightScale = height / 1136;
                look();
            }
        }
    }

    // What the user does

    void tapText(const std::string& text) {
        tap(bringToView(text));
        host().refresh();
    }
    /// Gives the middle of the text.
    engine::Vec2 bringToView(const std::string& text) {
        engine::Label* label = findLabel(text);
        EXPECT_TRUE(label) << text << " is not among " << testing::PrintToString(texts());
        if (!label)
            return {};
        scrollTo(*label);
        return label->convertToWorldSpace(engine::Vec2(label->getContentSize().width / 2, //
                                                       label->getContentSize().height / 2));
    }
    /// Into the box that says `inBox`.
    void type(const std::string& inBox, const std::string& text) {
        tapText(inBox);
        engine::HeadlessTextField* field = surface().getEditedField();
        ASSERT_TRUE(field);
        field->select(0, static_cast<int>(field->getText().size()));
        field->type(text);
        field->close();
        host().refresh();
    }
    /// Shows the login page first.
    void signInAs(DeviceMode mode) {
        AccountData::getInstance()->setMode(0);
        SelectedMode = mode;
        show(LoginScene::createScene());
        type("Username/Email", "nora@lindqvist.example");
        type("Password", "lighthouse7");
        tapText("Submit");
    }

    ServiceProcess service;

private:
    /// Widgets keep their labels to themselves.
    struct Insides : engine::ProtectedNode {
        static const auto& of(const engine::ProtectedNode& node) { return node.*&Insides::m_protectedChildren; }
    };

    static void visitLabels(engine::Node& node, const std::function<void(engine::Label&)>& visit) {
        if (!node.isVisible())
            return;
        if (auto* label = dynamic_cast<engine::Label*>(&node))
            return visit(*label);
        // A scrolling widget shows its children's holder as a child, and the children as its own.
        const auto* widget = dynamic_cast<engine::ProtectedNode*>(&node);
        if (widget && !dynamic_cast<engine::ui::ScrollView*>(&node))
            for (engine::Node* child : Insides::of(*widget))
                visitLabels(*child, visit);
        for (engine::Node* child : node.getChildren())
            visitLabels(*child, visit);
    }

    static bool hasBusyPage(engine::Node& node) {
        return (dynamic_cast<BaseLayout*>(&node) && node.getChildByName(LoadingLayer::NAME)) ||
               std::ranges::any_of(node.getChildren(), [](engine::Node* child) { return hasBusyPage(*child); });
    }

    static engine::ui::ScrollView* findList(engine::Node& label) {
        for (engine::Node* node = &label; node; node = node->getParent())
            if (auto* list = dynamic_cast<engine::ui::ScrollView*>(node))
                return list;
        return nullptr;
    }
    void scrollTo(engine::Node& label) {
        engine::ui::ScrollView* list = findList(label);
        if (!list || placeOf(*list).containsPoint(placeOf(label).origin))
            return;
        const engine::ui::Layout& content = *list->innerContainer();
        const float middle = placeOf(*list).getMinY() + list->getContentSize().height / 2 - placeOf(label).getMinY();
        const float lowest = list->getContentSize().height - content.getContentSize().height;
        list->jumpInnerContainerTo({0, std::clamp(content.getPosition().y + middle, lowest, 0.0F)});
        host().refresh();
    }

    static engine::Rect placeOf(const engine::Node& node) {
        const engine::Vec2 corner = node.convertToWorldSpace(engine::Vec2());
        const engine::Size& size = node.getContentSize();
        return {corner.x, corner.y, size.width, size.height};
    }

    /// The last is the one on top.
    static engine::Label* findLabel(const std::string& text) {
        engine::Label* found = nullptr;
        visitLabels(*screen(), [&](engine::Label& label) {
            if (label.getString() == text)
                found = &label;
        });
        return found;
    }
};
