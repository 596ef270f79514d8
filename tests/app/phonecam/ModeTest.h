#pragma once

#include "tests/support/HomeTest.h"
#include "tests/support/ServiceStores.h"

/// Somebody signs in to use this device as a camera or a hub, with the service's stores for its recordings.
class ModeTest : public HomeTest {
protected:
    ModeTest() { useStoresOf(service); }
};
