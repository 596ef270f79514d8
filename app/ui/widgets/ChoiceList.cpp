#include "app/ui/widgets/ChoiceList.h"

#include "app/ui/widgets/PopListItem.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

using namespace engine;

void showChoices(const std::vector<std::string>& choices, int selected,
                 const std::function<void(const PopListView&)>& onClosed) {
    Scene* scene = Director::getInstance()->getRunningScene();
    PopListView* list = PopListView::create();
    if (!scene || !list)
        return;
    for (std::size_t i = 0; i < choices.size(); ++i) {
        PopListItem* item = PopListItem::create(choices[i]);
        item->setName(std::to_string(i));
        list->addItem(item);
    }
    list->selectItem(selected);
    list->setCloseCallback([onClosed](Ref* sender) { onClosed(*static_cast<PopListView*>(sender)); });
    list->refreshLayout();
    scene->addChild(list, 10, UIEditCellButton::OPTION_LIST_NAME);
}
