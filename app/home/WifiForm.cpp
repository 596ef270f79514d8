#include "app/home/WifiForm.h"

#include "app/foundation/LangText.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/WifiRows.h"

using namespace engine;

ui::Layout* createWifiForm(float width, const std::function<void(const std::string&, const std::string&)>& onNext) {
    ui::Layout* form = createLayoutWithSize({width, 0});
    const WifiRows rows = addWifiRows(*form, TextId::WIFI_PASSWORD);
    form->addChild(createLayoutWithSize({width, 30}));

    const auto onClick = [rows, onNext](Ref*) {
        if (checkWifi(rows))
            onNext(rows.name->getValue(), rows.password->getValue());
    };
    form->addChild(BottomButton::create({width, 80}, getLangText(TextId::NEXT), onClick));
    layoutChildrenVertically(form);
    return form;
}
