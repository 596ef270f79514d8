#include "app/ui/widgets/MessageBoxes.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/ui/widgets/PopListView.h"

void showText(TextId text) {
    PopListView::showMessage(getLangText(text));
}

void showRefusal(const Json::Value& reply) {
    PopListView::showMessage(jsonText(reply, "message"));
}
