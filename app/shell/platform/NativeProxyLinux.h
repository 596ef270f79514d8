#pragma once

#include "app/shell/platform/NativeProxy.h"

/// What a Linux machine tells and does without a window. Main thread only.
class NativeProxyLinux : public NativeProxy {};
