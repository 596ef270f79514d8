#pragma once

#include <atomic>
#include <cstddef>
#include <cstdlib>
#include <new>

// Replaces the program's operator new by one that counts. For the one source of a benchmark; tests have
// AllocationCounter, which needs a sanitizer.

namespace {
std::atomic<std::size_t> allocationCount = 0;
} // namespace

/// Calls of operator new since the program's start.
inline std::size_t countAllocations() {
    return allocationCount.load(std::memory_order_relaxed);
}

// Inlined, the pairs would look mismatched to the compiler, which then warns.
[[gnu::noinline]] void* operator new(std::size_t size) {
    allocationCount.fetch_add(1, std::memory_order_relaxed);
    if (void* memory = std::malloc(size ? size : 1))
        return memory;
    throw std::bad_alloc();
}

[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}

[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}
