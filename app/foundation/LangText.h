#pragma once

#include <string>

/// The text with this id in the user's language; empty for an id without one.
std::string getLangText(int id);
