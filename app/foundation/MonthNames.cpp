#include "app/foundation/MonthNames.h"

#include "app/foundation/LangText.h"

#include <array>

namespace {

using Names = std::array<TextId, 12>;

constexpr Names FULL_NAMES{TextId::JANUARY,   TextId::FEBRUARY, TextId::MARCH,    TextId::APRIL,
                           TextId::MAY,       TextId::JUNE,     TextId::JULY,     TextId::AUGUST,
                           TextId::SEPTEMBER, TextId::OCTOBER,  TextId::NOVEMBER, TextId::DECEMBER};
constexpr Names SHORT_NAMES{TextId::JANUARY_SHORT, TextId::FEBRUARY_SHORT, TextId::MARCH_SHORT,
                            TextId::APRIL_SHORT,   TextId::MAY_SHORT,      TextId::JUNE_SHORT,
                            TextId::JULY_SHORT,    TextId::AUGUST_SHORT,   TextId::SEPTEMBER_SHORT,
                            TextId::OCTOBER_SHORT, TextId::NOVEMBER_SHORT, TextId::DECEMBER_SHORT};

std::string nameOf(int month, const Names& names) {
    return month >= 1 && month <= 12 ? getLangText(names[month - 1]) : std::string();
}

} // namespace

std::string monthName(int month) {
    return nameOf(month, FULL_NAMES);
}

std::string monthShortName(int month) {
    return nameOf(month, SHORT_NAMES);
}
