#include <dlfcn.h>

/// Takes the place of the system's in each tested program, so that no library is ever unloaded. Drivers keep tables to
/// the end, which ones depends on the machine. The search for leaks comes after the last unloading: it would neither
/// find the driver's own pointers to them nor know, for its suppressions, whose they were.
extern "C" int dlclose(void* /*library*/) noexcept {
    return 0;
}
