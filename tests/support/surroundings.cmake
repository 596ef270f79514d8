# ctest reads this before it runs anything. The tests find the same surroundings everywhere: whatever the session that
# they are started from wants of its programs (a proxy, a language, a scale, a theme, a real service) is not for them.
set(kept "PATH|USER|TMPDIR|LD_LIBRARY_PATH|LP_NUM_THREADS|(ASAN|LSAN|TSAN|UBSAN)_OPTIONS|(GTEST|CTEST)_.*")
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
