#pragma once

#include "app/shell/platform/NativeProxyLinux.h"

/// The machine's services on a desktop, windows included. Main thread only.
class NativeProxyGtk : public NativeProxyLinux {
public:
    void openUrlInSafariView(const std::string& url) override;
};
