#pragma once

#include "tests/support/FingerTest.h"
#include "tests/support/LaunchValues.h"
#include "tests/support/TemporaryHome.h"

/// A test of the program's own widgets, in English and with a finger.
class ShellTest : private TemporaryHome, public FingerTest {
protected:
    ShellTest() { setLaunchValues(); }
};
