#include <cstdlib>

namespace {
void* s_tables[8]; // a pointer to the last may be lying about elsewhere too
}

/// Keeps some memory for good, as GL drivers do with what they learn of the processor.
extern "C" void learnAboutProcessor() {
    for (void*& table : s_tables)
        table = std::malloc(128);
}
