#include "app/ui/GlobalMethod.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/PartFunc.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

#include <algorithm>

using namespace engine;

GlobalMethod::GlobalMethod() = default;

GlobalMethod* GlobalMethod::getInstance() {
    static auto* const instance = new GlobalMethod;
    return instance;
}

BaseSceneControl* GlobalMethod::getSceneControl() const {
    return m_sceneControl.get();
}

void GlobalMethod::setSceneControl(BaseSceneControl* control) {
    m_sceneControl = control;
}

// ---- Panes

void GlobalMethod::loadMainPart(BaseLayout* screen, PageId page, bool closeSidePanes) {
    if (BaseSceneControl* control = getInstance()->getSceneControl())
        control->loadMainPart(screen, page, closeSidePanes);
}

void GlobalMethod::loadLeftPart(Node* node, PageId page) {
    if (BaseSceneControl* control = getInstance()->getSceneControl())
        control->loadLeftPart(node, page);
}

void GlobalMethod::hideLeftPart() {
    if (BaseSceneControl* control = getInstance()->getSceneControl())
        control->hideLeftPart(false);
}

void GlobalMethod::resetMainPart() {
    if (BaseSceneControl* control = getInstance()->getSceneControl())
        control->moveMainPartHome(false);
}

void GlobalMethod::showLeftPart() {
    if (BaseSceneControl* control = getInstance()->getSceneControl())
        control->showLeftPart();
}

void GlobalMethod::refreshPart(PageId page) {
    if (BaseSceneControl* control = getInstance()->getSceneControl())
        control->refreshPart(page);
}

PageId GlobalMethod::getMainPage() {
    const BaseSceneControl* control = getInstance()->getSceneControl();
    return control && control->isRunning() ? control->getMainPart()->getPage() : PageId::NONE;
}

// ---- Input checks

namespace {

constexpr std::size_t MIN_PASSWORD_LENGTH = 7;
constexpr std::size_t MAX_USER_NAME_LENGTH = 16;

// Apart from the user's locale.

bool isLetter(char character) {
    return (character >= 'a' && character <= 'z') || (character >= 'A' && character <= 'Z');
}

bool isDigit(char character) {
    return character >= '0' && character <= '9';
}

bool isLetterOrDigit(char character) {
    return isLetter(character) || isDigit(character);
}

bool isBlank(char character) {
    return character == ' ' || (character >= '\t' && character <= '\r');
}

/// Whether all of a text that isn't empty is of one kind.
template <typename Kind>
bool consistsOf(std::string_view text, Kind kind) {
    return !text.empty() && std::all_of(text.begin(), text.end(), kind);
}

/// The same of each part between dots.
template <typename Kind>
bool partsConsistOf(std::string_view text, Kind kind) {
    for (std::size_t dot = text.find('.'); dot != std::string_view::npos; dot = text.find('.')) {
        if (!consistsOf(text.substr(0, dot), kind))
            return false;
        text.remove_prefix(dot + 1);
    }
    return consistsOf(text, kind);
}

bool isMailUser(std::string_view text) {
    return partsConsistOf(text, [](char character) {
        return isLetterOrDigit(character) || character == '_' || character == '-' || character == '+';
    });
}

bool isMailDomain(std::string_view text) {
    const std::size_t last = text.rfind('.');
    if (last == std::string_view::npos)
        return false;
    const std::string_view top = text.substr(last + 1);
    return partsConsistOf(text.substr(0, last),
                          [](char character) { return isLetterOrDigit(character) || character == '-'; }) &&
           top.size() >= 2 && consistsOf(top, isLetter);
}

} // namespace

bool GlobalMethod::isInvalidEmail(const std::string& text) {
    const std::size_t at = text.find('@');
    const std::string_view view = text;
    return at == std::string::npos || !isMailUser(view.substr(0, at)) || !isMailDomain(view.substr(at + 1));
}

bool GlobalMethod::isInvalidPassword(const std::string& text) {
    return text.size() < MIN_PASSWORD_LENGTH || std::any_of(text.begin(), text.end(), isBlank) ||
           std::none_of(text.begin(), text.end(), isLetter) || std::none_of(text.begin(), text.end(), isDigit);
}

bool GlobalMethod::isInvalidUserName(const std::string& text) {
    return text.size() > MAX_USER_NAME_LENGTH ||
           !consistsOf(text, [](char character) { return isLetterOrDigit(character) || character == '_'; });
}
