#include "app/ui/widgets/ChoiceList.h"

#include "app/ui/widgets/PopListItem.h"
#include "app/ui/widgets/PopListView.h"

using namespace engine;

void showChoices(Node& owner, const std::vector<std::string>& choices, int selected,
                 const std::function<void(const PopListView&)>& onClosed) {
    PopListView* list = PopListView::create();
    for (std::size_t i = 0; i < choices.size(); ++i) {
        PopListItem* item = PopListItem::create(choices[i]);
        item->setName(std::to_string(i));
        list->addItem(item);
    }
    list->selectItem(selected);
    list->setCloseCallback([onClosed](Ref* sender) { onClosed(*static_cast<PopListView*>(sender)); });
    list->refreshLayout();
    list->showFor(owner);
}
