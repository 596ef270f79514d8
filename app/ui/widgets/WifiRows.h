#pragma once

namespace engine::ui {
class Layout;
}

class ItemPopEditBox;

enum class TextId;

/// The name and the password of a wireless network, as rows of a form.
struct WifiRows {
    ItemPopEditBox* name = nullptr;
    ItemPopEditBox* password = nullptr;
};

/// The name is that of this device's own network at first.
WifiRows addWifiRows(engine::ui::Layout& form, TextId passwordTitle);

/// Tells the user what is missing; then false.
bool checkWifi(const WifiRows& rows);
