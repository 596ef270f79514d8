#include "app/ui/SecurityLook.h"

#include "app/foundation/LangText.h"

#include <optional>
#include <unordered_map>

SecurityLook getSecurityLook(const std::string& statusWord) {
    struct Entry {
        std::optional<TextId> title;
        const char* icon = "";
    };
    static const std::unordered_map<std::string, Entry> entries{
        {"disarmed", {TextId::DISARMED_TITLE, "main-arm-disarm-icon.png"}},
        {"armed_away", {TextId::ARMED_AWAY_TITLE, "main-arm-away-icon.png"}},
        {"armed_away_protest", {TextId::ARMED_AWAY_TITLE, "main-arm-away-icon.png"}},
        {"armed_stay", {TextId::ARMED_STAY_TITLE, "main-arm-stay-icon.png"}},
        {"armed_stay_protest", {TextId::ARMED_STAY_TITLE, "main-arm-stay-icon.png"}},
        {"exit_delay_away", {TextId::EXIT_DELAY_TITLE, "main-exit-delay.png"}},
        {"exit_delay_stay", {TextId::EXIT_DELAY_TITLE, "main-entry-delay.png"}},
        {"entry_delay", {TextId::ENTRY_DELAY_TITLE, "main-entry-alarm.png"}},
        {"arming_protest", {std::nullopt, "main-arm-disarm-icon.png"}},
        {"alarm", {TextId::ALARM_TITLE, "main-alarm-white.png"}},
        {"offline", {TextId::OFFLINE_TITLE, "main-arm-disarm-icon.png"}},
    };
    if (statusWord == "armed_night")
        return {"Armed Night", "main-arm-away-icon.png"}; // in every language
    const auto entry = entries.find(statusWord);
    if (entry == entries.end())
        return {};
    const auto& [title, icon] = entry->second;
    return {title ? getLangText(*title) : "", icon};
}
