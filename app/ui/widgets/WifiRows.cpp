#include "app/ui/widgets/WifiRows.h"

#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "engine/ui/Layout.h"

WifiRows addWifiRows(engine::ui::Layout& form, TextId passwordTitle) {
    const WifiRows rows{ItemPopEditBox::create(getLangText(TextId::WIFI_NAME), getNetworkName()),
                        ItemPopEditBox::create(getLangText(passwordTitle), "")};
    rows.password->setPasswordMode(true);
    rows.password->setShowPasswordToggle(true);
    form.addChild(rows.name);
    form.addChild(rows.password);
    return rows;
}

bool checkWifi(const WifiRows& rows) {
    const bool hasName = !rows.name->getValue().empty();
    const bool isComplete = hasName && !rows.password->getValue().empty();
    if (!isComplete)
        showText(hasName ? TextId::ENTER_WIFI_PASSWORD : TextId::ENTER_WIFI_NAME);
    return isComplete;
}
