#include "app/account/SendEmail.h"
#include "app/net/FrameCommands.h"
#include "app/ui/Pages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/LoginWidgets.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/TextLayout.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"

using namespace engine;

Scene* SendEmail::createScene() {
    auto page = makeRef<SendEmail>();
    return page->init() ? createSceneWith(page) : nullptr;
}

bool SendEmail::init() {
    if (!SignInPage::init())
        return false;
    addTopBar(getLangText(TextId::PASSWORD_TITLE));

    m_emailBox = createLoginInputBox(getLangText(TextId::ACCOUNT_EMAIL));
    add(m_emailBox, {.alignment = Alignment::PARENT_CENTER, .name = "email"});
    const float width = m_emailBox->getContentSize().width;
    add(createTextLayout({width, 80}, getLangText(TextId::ENTER_ACCOUNT_EMAIL)),
        {.alignment = Alignment::ABOVE_CENTER, .margin = {0, 0, 0, 60}, .target = "email"});

    ui::Button* button = createSubmitButton(getLangText(TextId::SUBMIT), [this](Ref*) { submit(); });
    add(button, {.alignment = Alignment::PARENT_BOTTOM_RIGHT,
                 .margin = {0, 0, (VisibleSize.width - width) / 2, 190 * HeightScale}});
    return true;
}

void SendEmail::onBack() {
    goToLogin();
}

void SendEmail::submit() {
    MYJson::Value body;
    body["email"] = m_emailBox->getText();
    // Nobody will answer a request that can't leave.
    if (LinuxNetMgr::getInstance()->sendFrame(FrameCommand::USER_FORGOT_PASSWORD, FRAME_REQUEST, jsonToString(body),
                                              FRAME_RSA, SERVER_ADDR_ID))
        showBusy();
    else
        showText(TextId::PLEASE_TRY_AGAIN);
}

void SendEmail::onServerFrameEvent(EventCustonServerFrame* frame) {
    if (frame->getCommand() != FrameCommand::USER_FORGOT_PASSWORD || frame->getType() != FRAME_REPLY)
        return;
    endBusy();
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") == 1)
        PopListView::showMessage(this, getLangText(TextId::PASSWORD_MAILED), [this] { onBack(); });
    else
        showRefusal(reply);
}
