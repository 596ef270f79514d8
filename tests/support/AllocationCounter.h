#pragma once

#include <atomic>
#include <cstddef>

// Present in every program that is built with the address or the thread sanitizer.
extern "C" [[gnu::weak]] int __sanitizer_install_malloc_and_free_hooks(void (*onMalloc)(const volatile void*,
                                                                                        std::size_t),
                                                                       void (*onFree)(const volatile void*));
extern "C" [[gnu::weak]] std::size_t __sanitizer_get_current_allocated_bytes();

/// Counts the heap allocations of the whole process, for "this path allocates nothing".
class AllocationCounter {
public:
    /// False in a build without a sanitizer, where nothing is counted: skip the test then.
    static bool isAvailable() {
        static const bool installed =
            __sanitizer_install_malloc_and_free_hooks &&
            __sanitizer_install_malloc_and_free_hooks([](const volatile void*, std::size_t) { ++s_total; },
                                                      [](const volatile void*) {}) != 0;
        return installed;
    }

    AllocationCounter() : m_start((isAvailable(), s_total.load())) {}

    /// Since this counter was made.
    std::size_t count() const { return s_total - m_start; }

    /// What is allocated now.
    static std::size_t getBytes() { return __sanitizer_get_current_allocated_bytes(); }

private:
    static inline std::atomic<std::size_t> s_total = 0;
    const std::size_t m_start;
};
