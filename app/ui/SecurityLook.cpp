#include "app/ui/SecurityLook.h"

#include "app/foundation/LangText.h"

#include <unordered_map>

SecurityLook getSecurityLook(const std::string& statusWord) {
    struct Entry {
        int titleText = 0; // id, 0 for none
        const char* icon = "";
    };
    static const std::unordered_map<std::string, Entry> entries{
        {"disarmed", {127, "main-arm-disarm-icon.png"}},         {"armed_away", {128, "main-arm-away-icon.png"}},
        {"armed_away_protest", {128, "main-arm-away-icon.png"}}, {"armed_stay", {129, "main-arm-stay-icon.png"}},
        {"armed_stay_protest", {129, "main-arm-stay-icon.png"}}, {"exit_delay_away", {130, "main-exit-delay.png"}},
        {"exit_delay_stay", {130, "main-entry-delay.png"}},      {"entry_delay", {131, "main-entry-alarm.png"}},
        {"arming_protest", {0, "main-arm-disarm-icon.png"}},     {"alarm", {132, "main-alarm-white.png"}},
        {"offline", {133, "main-arm-disarm-icon.png"}},
    };
    if (statusWord == "armed_night")
        return {"Armed Night", "main-arm-away-icon.png"}; // in every language
    const auto entry = entries.find(statusWord);
    return entry == entries.end() ? SecurityLook()
                                  : SecurityLook{getLangText(entry->second.titleText), entry->second.icon};
}
