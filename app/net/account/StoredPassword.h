#pragma once

#include <string>

// The sign-in password as the settings keep it: encrypted with the program's own key pair, in Base64.

/// Empty when the password is, or when there is no key.
std::string sealPassword(const std::string& password);

/// A text that isn't a sealed password is taken for the password itself.
std::string openPassword(const std::string& stored);

/// Main thread only.
void forgetStoredPassword();
