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
    auto* name = ItemPopEditBox::create(getLangText(TextId::WIFI_NAME), getNetworkName());
    form->addChild(name);
    auto* password = ItemPopEditBox::create(getLangText(TextId::WIFI_PASSWORD), "");
    password->setPasswordMode(true);
    password->setShowPasswordToggle(true);
    form->addChild(password);
    form->addChild(createLayoutWithSize({width, 30}));

    const auto onClick = [name, password, onNext](Ref*) {
        if (name->getValue().empty())
            showText(TextId::ENTER_WIFI_NAME);
        else if (password->getValue().empty())
            showText(TextId::ENTER_WIFI_PASSWORD);
        else
            onNext(name->getValue(), password->getValue());
    };
    form->addChild(BottomButton::create({width, 80}, getLangText(TextId::NEXT), onClick));
    layoutChildrenVertically(form);
    return form;
}
