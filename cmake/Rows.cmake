# What all rows share: the language, the flags that keep physics bit-exact, and how a row becomes a library
# with its tests.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

option(PUTTWAVE_GAME "Build the rows that need a window, sound and the network" ON)

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()

find_package(nlohmann_json REQUIRED)
if(CMAKE_CROSSCOMPILING)
    add_subdirectory(/usr/src/googletest googletest EXCLUDE_FROM_ALL)  # its package has the library for this machine
else()
    find_package(GTest REQUIRED)
endif()
find_package(Threads REQUIRED)
enable_testing()
include(GoogleTest)

# Two phones and the server must agree on every bit of a shot: no fused multiply-add, no fast-math.
add_compile_options(-ffp-contract=off -Wall -Wextra -Werror)
if(CMAKE_SYSTEM_PROCESSOR MATCHES "x86_64|AMD64")
    add_compile_options(-msse4.1 -mprfchw)  # older processors skip a prefetch for writing
    set(PUTTWAVE_AVX2 ON)
endif()
add_compile_options(-fno-lax-vector-conversions)  # int lanes never pass for the bits of floats
add_compile_options(-Wno-psabi)  # vector arguments have no one calling convention; ours are always inlined
if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    add_compile_options(-Wno-deprecated-declarations)  # std::stable_sort of the g++ 12 library trips over its own mark
else()
    # g++ 12 warns of its own vector headers, and loses sight of the first pass of an unrolled loop.
    add_compile_options(-Wno-uninitialized -Wno-maybe-uninitialized)
endif()

# add_row(NAME FOLDERS folder... [USES row...] [PACKAGES target...])
# The library NAME of all sources in the folders, and for each folder with a tests/ a program FOLDER_tests.
# Sources named *Avx2.cpp and *Avx512.cpp are built for processors with these; whoever calls them asks first.
function(add_row name)
    cmake_parse_arguments(ROW "" "" "FOLDERS;USES;PACKAGES" ${ARGN})

    set(patterns ${ROW_FOLDERS})
    list(TRANSFORM patterns APPEND "/*.cpp")
    file(GLOB sources CONFIGURE_DEPENDS ${patterns})
    if(PUTTWAVE_AVX2)
        set(avx2_sources ${sources})
        list(FILTER avx2_sources INCLUDE REGEX "Avx2\\.cpp$")
        set_source_files_properties(${avx2_sources} PROPERTIES COMPILE_OPTIONS -mavx2)
        set(avx512_sources ${sources})
        list(FILTER avx512_sources INCLUDE REGEX "Avx512\\.cpp$")
        set_source_files_properties(${avx512_sources} PROPERTIES
                                    COMPILE_OPTIONS "-mavx512f;-mavx512vl;-mavx512dq;-mavx512bw")
    endif()

    if(sources)
        add_library(${name} STATIC ${sources})
        set(scope PUBLIC)
    else()
        add_library(${name} INTERFACE)
        set(scope INTERFACE)
    endif()
    target_include_directories(${name} ${scope} ${PROJECT_SOURCE_DIR})
    target_link_libraries(${name} ${scope} ${ROW_USES} ${ROW_PACKAGES} Threads::Threads)

    foreach(folder ${ROW_FOLDERS})
        add_tests(${folder} ${name})
    endforeach()
endfunction()

# The program FOLDER_tests of folder/tests/*.cpp, if there are any, linked with the library that they test.
function(add_tests folder library)
    file(GLOB tests CONFIGURE_DEPENDS "${PROJECT_SOURCE_DIR}/${folder}/tests/*.cpp")
    if(tests)
        string(REPLACE "/" "_" program "${folder}_tests")
        add_executable(${program} ${tests})
        target_link_libraries(${program} PRIVATE ${library} GTest::gtest_main GTest::gmock)
        gtest_discover_tests(${program} DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${PROJECT_SOURCE_DIR}
                             PROPERTIES ENVIRONMENT "SDL_VIDEODRIVER=offscreen")
    endif()
endfunction()
