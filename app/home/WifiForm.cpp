#include "app/home/WifiForm.h"

#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/ui/widgets/BottomButton.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"

using namespace engine;

ui::Layout* createWifiForm(float width, const std::function<void(const std::string&, const std::string&)>& onNext) {
    ui::Layout* form = createLayoutWithSize({width, 0});
    auto* name = ItemPopEditBox::create(getLangText(400), getNetworkName(), " ");
    form->addChild(name);
    auto* password = ItemPopEditBox::create(getLangText(401), "", " ");
    password->setPasswordMode(true);
    password->setShowPasswordToggle(true);
    form->addChild(password);
    form->addChild(createLayoutWithSize({width, 30}));

    const auto onClick = [name, password, onNext](Ref*) {
        if (name->getValue().empty())
            showText(402);
        else if (password->getValue().empty())
            showText(403);
        else
            onNext(name->getValue(), password->getValue());
    };
    form->addChild(BottomButton::create({width, 80}, "", getLangText(2), BottomButton::ClickCallback(), onClick));
    layoutChildrenVertically(form);
    return form;
}
