#include "app/foundation/MonthNames.h"

#include "app/foundation/LangText.h"

namespace {

constexpr int FULL_NAMES = 47; // text ids of January, the other months follow
constexpr int SHORT_NAMES = 71;

std::string nameOf(int month, int firstId) {
    return month >= 1 && month <= 12 ? getLangText(firstId + month - 1) : std::string();
}

} // namespace

std::string monthName(int month) {
    return nameOf(month, FULL_NAMES);
}

std::string monthNameCopy(int month) {
    return monthName(month);
}

std::string monthShortName(int month) {
    return nameOf(month, SHORT_NAMES);
}
