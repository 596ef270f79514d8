#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/SGTime.h"
#include "app/ui/widgets/BGTextLayout.h"
#include "app/ui/widgets/EditDateView.h"
#include "app/ui/widgets/ItemMutilSelectOneListStd.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/ItemSelectListStd.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/ListItemLayout.h"
#include "app/ui/widgets/MainIconImage.h"
#include "app/ui/widgets/SearchItem.h"
#include "app/ui/widgets/SearchListView.h"
#include "app/ui/widgets/SelectItem.h"
#include "app/ui/widgets/SelectTimeView.h"
#include "app/ui/widgets/SwitchButton.h"
#include "app/ui/widgets/TextLayout.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"
#include "tests/gallery/scene/Gallery.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr float TOP = 1046;

/// Puts widgets one under the other.
class Column {
public:
    explicit Column(Node& page) : m_page(page) {}

    void add(Node* widget, float gap = 0) {
        m_y -= widget->getContentSize().height + gap;
        widget->setPosition(0, m_y);
        m_page.addChild(widget);
    }
    float getY() const { return m_y; }

private:
    Node& m_page;
    float m_y = TOP;
};

void addAt(Node& page, Node* widget, const Vec2& position) {
    widget->setPosition(position);
    page.addChild(widget);
}

void showSearch() {
    SearchListView* view = SearchListView::create({500, 800});
    for (const char* city :
         {"Amsterdam", "Auckland",     "Berlin", "Buenos Aires", "Chicago",     "Dublin", "Helsinki",    "Istanbul",
          "Jakarta",   "Johannesburg", "Lisbon", "London",       "Los Angeles", "Madrid", "Mexico City", "Montreal",
          "Nairobi",   "New York",     "Oslo",   "Paris",        "Reykjavik",   "Rome",   "Santiago",    "Seoul",
          "Singapore", "Stockholm",    "Sydney", "Tokyo",        "Vienna",      "Zurich"})
        view->addEntry(city);
    view->showEntries();
    view->setCurrentText("Berlin");
    view->setSelectCallback([](Ref* sender) { static_cast<SearchListView*>(sender)->removeFromParent(); });
    addAt(*Director::getInstance()->getRunningScene(), view, {70, 150});
}

void showTimeSpans() {
    SelectTimeView* view = SelectTimeView::create();
    addAt(*Director::getInstance()->getRunningScene(), view, {(640 - view->getContentSize().width) / 2, 400});
}

void showTimeOfDay() {
    EditDateView* view = EditDateView::create(EditDateView::Moment::START);
    const auto time = SGTime::create();
    time->m_hour = 23;
    time->m_minute = 58;
    view->setTime(*time);
    view->refresh();
    Director::getInstance()->getRunningScene()->addChild(view);
}

constexpr Popup PICKERS[] = {
    {"Search", showSearch},
    {"Interval", showTimeSpans},
    {"Time of day", showTimeOfDay},
};

} // namespace

std::span<const Popup> gallery::pickers() {
    return PICKERS;
}

void gallery::fillSettingsRoom(Node& page) {
    Column column(page);
    column.add(
        ItemPopEditBox::create(getLangText(TextId::CAMERA_NAME), "Garden", getLangText(TextId::CAMERA_USERNAME_HINT)));
    column.add(ItemPopEditBox::create(getLangText(TextId::EMAIL), "a.very.long.address@lindqvist.example"));
    ItemPopEditBox* password =
        ItemPopEditBox::create(getLangText(TextId::PASSWORD), "secret", getLangText(TextId::CAMERA_PASSWORD_HINT));
    password->setPasswordMode(true);
    password->setShowPasswordToggle(true);
    column.add(password);
    ItemSelectListStd* resolution =
        ItemSelectListStd::create(getLangText(TextId::RESOLUTION), {"1920 x 1080", "1280 x 720", "640 x 480"}, 1);
    resolution->addSeparator();
    column.add(resolution);
    column.add(ItemSwitchButtonStd::create(getLangText(TextId::MOTION_DETECTION), true));
    column.add(ItemSwitchButtonStd::create(getLangText(TextId::MOTION_ALERT), false));
    column.add(ItemMutilSelectOneListStd::create(
        getLangText(TextId::RECORDING_TYPE), {},
        {getLangText(TextId::MOTION), getLangText(TextId::MOTION_AND_SOUND), getLangText(TextId::CAMERA_RECORDING)},
        {{1}, {0}, {}}, {0, 1, 2}, {0}));

    const std::vector<UIEditCellButton::Option> options{{"a", getLangText(TextId::MOTION)},
                                                        {"b", getLangText(TextId::MOTION_AND_SOUND)}};
    UIEditCellButton* value =
        UIEditCellButton::createValueCell({640, STANDARD_ROW_HEIGHT}, getLangText(TextId::RECORDING));
    value->setOptions(options);
    value->selectOptionByKey("b");
    column.add(value);
    column.add(UIEditCellButton::createIconCell({640, STANDARD_ROW_HEIGHT}, "account-mail-icon.png",
                                                getLangText(TextId::EMAIL), {}));
    UIEditCellButton* box =
        UIEditCellButton::createImageCell({640, 110}, getLangText(TextId::SCHEDULE), getLangText(TextId::DATA_USE));
    box->setOptions(options);
    column.add(box);
}

void gallery::fillRowRoom(Node& page) {
    float x = 20;
    for (const TextId caption : {TextId::CAMERA, TextId::SCHEDULE, TextId::ADD_CAMERA_TITLE}) {
        addAt(page, MainIconImage::create(getLangText(caption), "main_icon/main_icon_motion.png"), {x + 90, TOP - 100});
        x += 210;
    }

    Column column(page);
    column.add(ListItemLayout::createIconItem({640, STANDARD_ROW_HEIGHT}, "product-icon.png", "Garden"), 200);
    ListItemLayout* picked =
        ListItemLayout::createArrowItem({640, STANDARD_ROW_HEIGHT}, getLangText(TextId::NAME), "Porch");
    picked->setItemState(ListItemLayout::State::HIGHLIGHTED);
    column.add(picked);
    column.add(ListItemLayout::createTextItem({640, STANDARD_ROW_HEIGHT}, getLangText(TextId::RESOLUTION), ""));

    SelectItem* ticked = SelectItem::createRow({300, 60}, getLangText(TextId::SCHEDULE), "schedule-unselect-icon.png",
                                               "schedule-select-icon.png");
    ticked->setSelected(true);
    column.add(ticked, 10);
    addAt(page,
          SelectItem::create({300, 60}, getLangText(TextId::CAMERA_RECORDING), "schedule-unselect-icon.png",
                             "schedule-select-icon.png"),
          {320, column.getY()});
    column.add(BGTextLayout::createLeft({640, 80}, getLangText(TextId::DATA_USE), 24), 10);
    column.add(BGTextLayout::createCentered({640, 80}, getLangText(TextId::CAMERA), 24));

    ui::Layout* paragraph = createTextLayout({580, 90}, getLangText(TextId::CAMERA_MODE_DESCRIPTION));
    column.add(paragraph, 10);
    paragraph->setPositionX(PAGE_MARGIN);

    const auto makeMark = [](const char* letter) {
        ui::Text* mark = ui::Text::create(letter, AppFontFile, 24);
        mark->setTextColor(Color4B::BLACK);
        return mark;
    };
    ui::ImageView* track = ui::ImageView::create("ListView/SwitchButton_BG.png");
    track->setAnchorPoint({0, 0});
    column.add(track, 20);
    track->setPositionX(PAGE_MARGIN);
    SwitchButton* button = SwitchButton::create(
        track->getContentSize(), ui::ImageView::create("ListView/SwitchButton_Btn.png"), makeMark("I"), makeMark("O"));
    button->setAnchorPoint({0, 0});
    track->addChild(button);

    x = 115;
    for (const Popup& picker : PICKERS) {
        ui::Button* open = ui::Button::create(BUTTON_BACKGROUND_IMAGE);
        open->setNineSliceEnabled(true);
        open->setContentSize({190, 64});
        open->setTitleFontName(AppFontFile);
        open->setTitleFontSize(SmallFontSize + 2);
        open->setTitleText(picker.name);
        open->setClickCallback([&picker](Ref*) { picker.open(); });
        addAt(page, open, {x, 60});
        x += 205;
    }
}
