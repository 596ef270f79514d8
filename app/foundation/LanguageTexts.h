#pragma once

#include <map>
#include <string>

// Every text of the program by its id, which screens know as numbers. The texts stand in app/foundation/texts.

std::map<int, std::string> buildEnglishTexts();
std::map<int, std::string> buildJapaneseTexts();
std::map<int, std::string> buildChineseTexts();
