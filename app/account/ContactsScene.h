#pragma once

#include "app/ui/FormPage.h"

#include <functional>
#include <string>

class UIEditCellButton;

/// The preferences of the account and of the program, not its contacts; and the ways out of the session. Main thread
/// only.
class ContactsScene : public FormPage {
public:
    static ContactsScene* create(engine::Size size);

    /// Asks for the account's time zone; the rows but "Logout" come with the reply.
    void onEnter() override;
    /// Applies the language and the time zone.
    void onBack() override;

protected:
    using FormPage::init;
    virtual bool init(engine::Size size);

    void onReply(FrameCommand command, const Json::Value& reply) override;

private:
    void loadLayout(const std::string& timezone);
    UIEditCellButton* addCell(const std::string& name, const std::string& title, const std::string& value,
                              const std::function<void(engine::Ref*)>& onClosed = {});
    void loadTimezone(const std::string& timezone);
    void loadLanguage();
    void loadRegion();

    void openTimezoneList();
    void confirmRegion();
    void saveSettings() const;

    static void switchAppType(engine::Ref* sender);
    static void logout();

    std::string m_timezone; // that the service has told

    // Children, null until the reply has come
    UIEditCellButton* m_timezoneCell = nullptr;
    UIEditCellButton* m_languageCell = nullptr;
    UIEditCellButton* m_regionCell = nullptr; // only for administrators
};
