#include <dlfcn.h>
#include <gtest/gtest.h>

namespace {

/// What fails here is not an assertion, but the search for leaks when the process ends.
TEST(DriverLeaksTest, WhatAnUnloadedDriverKeepsIsNoLeak) {
    void* driver = ::dlopen(HOARDING_DRIVER, RTLD_NOW);
    ASSERT_TRUE(driver) << ::dlerror();
    reinterpret_cast<void (*)()>(::dlsym(driver, "learnAboutProcessor"))();
    ::dlclose(driver);
}

} // namespace
