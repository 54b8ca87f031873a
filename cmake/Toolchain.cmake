# Compiler settings that every target shares.

option(VIRAD_TESTS "Build the tests" ON)
option(VIRAD_BENCH "Build the benchmarks" OFF)
option(VIRAD_EDITOR "Help the authors of characters: tell of missing bones, play clips on their state machines" OFF)
if(VIRAD_EDITOR)
    add_compile_definitions(VIRAD_EDITOR)
endif()
option(VIRAD_WERROR "Treat warnings as errors" OFF)
option(VIRAD_FUZZ "Report every branch to tests/support/Fuzz.cpp; only tests link then" OFF)
set(VIRAD_SANITIZE "" CACHE STRING "Sanitizers to build with, for example address,undefined")

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(THREADS_PREFER_PTHREAD_FLAG ON)
find_package(Threads REQUIRED)

# GCC 12 takes variants in initializer lists for uninitialized.
add_compile_options(-Wall -Wextra -Wno-missing-field-initializers -Wno-maybe-uninitialized -fno-math-errno)
add_compile_options(-ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
if(VIRAD_WERROR)
    add_compile_options(-Werror)
endif()
if(VIRAD_SANITIZE)
    add_compile_options(-fsanitize=${VIRAD_SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer)
    add_link_options(-fsanitize=${VIRAD_SANITIZE})
endif()
if(VIRAD_FUZZ)
    add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-fsanitize-coverage=trace-pc>)
endif()

find_program(VIRAD_CCACHE ccache)
if(VIRAD_CCACHE)
    # Precompiled headers need these; the base folder lets several checkouts share the cache.
    set(CMAKE_CXX_COMPILER_LAUNCHER
        ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime CCACHE_PCH_EXTSUM=1
        ${VIRAD_CCACHE})
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
    add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-fpch-preprocess>)
endif()

find_program(VIRAD_MOLD mold)
if(VIRAD_MOLD)
    add_link_options(-fuse-ld=mold)
endif()
