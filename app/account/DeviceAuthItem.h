#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <string>

/// A row for a device that a user has signed in on, with a button that removes it. Main thread only.
class DeviceAuthItem : public engine::ui::Layout {
public:
    /// Empty texts show as unknown.
    static DeviceAuthItem* create(const engine::Size& size, const std::string& name, const std::string& lastLoginTime,
                                  const std::string& lastLoginIp, const std::function<void()>& onDelete);

private:
    void addText(const std::string& string, float fontSize, float height);
    void addDeleteButton(const std::function<void()>& onDelete);
};
