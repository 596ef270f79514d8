# ctest reads this before it runs anything. The tests find the same surroundings everywhere: whatever the session that
# they are started from wants of its programs (a proxy, a language, a scale, a theme, a real service) is not for them.
set(kept "PATH|USER|TMPDIR|LD_LIBRARY_PATH|LP_NUM_THREADS|UBSAN_OPTIONS|(GTEST|CTEST|PICTURE)_.*")
execute_process(COMMAND env OUTPUT_VARIABLE environment)
string(REGEX MATCHALL "[A-Za-z_][A-Za-z0-9_]*=" names "${environment}")
foreach(name ${names})
    string(REPLACE "=" "" name ${name})
    if(NOT name MATCHES "^(${kept})$")
        unset(ENV{${name}})
    endif()
endforeach()
set(ENV{LANG} C.UTF-8)
set(ENV{HOME} ${CMAKE_CURRENT_LIST_DIR}/../../build/home)

# Pictures are compared with those of the software rasteriser, whatever processor for graphics there is.
set(ENV{LIBGL_ALWAYS_SOFTWARE} 1)
set(ENV{__EGL_VENDOR_LIBRARY_FILENAMES} /usr/share/glvnd/egl_vendor.d/50_mesa.json)

# The search for leaks misreads the thread-local memory of libraries that are loaded late, as the GL driver is,
# and then crashes in some tests: it must not follow that memory.
set(ENV{LSAN_OPTIONS}
    "suppressions=\"${CMAKE_CURRENT_LIST_DIR}/driver-leaks.supp\":print_suppressions=0:intercept_tls_get_addr=0")
# The graphics driver frees and takes much memory in each frame: keep less of it back, and don't paint it.
set(ENV{ASAN_OPTIONS} "quarantine_size_mb=32:max_malloc_fill_size=0")
set(ENV{TSAN_OPTIONS} "suppressions=\"${CMAKE_CURRENT_LIST_DIR}/library-races.supp\"")
