# Each folder under engine/ and client/ is one object library, so that classes which only scripts or
# content name are never dropped by the linker. A folder's CMakeLists.txt says what it stands on:
#
#   virad_folder(DEPENDS engine/io LIBRARIES CURL::libcurl)
#
# Programs and tests name the folders they use; what those stand on comes along.

# One precompiled header serves every folder, and a larger one the tests.
file(WRITE ${CMAKE_BINARY_DIR}/pch/pch.cpp "")
set(VIRAD_COMMON_HEADERS
    <algorithm> <array> <atomic> <bit> <chrono> <cmath> <condition_variable> <cstdint> <cstring> <deque>
    <filesystem> <functional> <map> <memory> <mutex> <optional> <span> <string> <string_view> <thread>
    <tuple> <type_traits> <unordered_map> <utility> <variant> <vector> <coroutine> <stdexcept>
    <glm/glm.hpp> <glm/gtc/quaternion.hpp>)
if(VIRAD_CCACHE)
    set(VIRAD_PCH_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/compile_pch.sh ${CMAKE_CXX_COMPILER_LAUNCHER})
endif()
add_library(virad_pch OBJECT ${CMAKE_BINARY_DIR}/pch/pch.cpp)
set_target_properties(virad_pch PROPERTIES CXX_COMPILER_LAUNCHER "${VIRAD_PCH_LAUNCHER}")
target_precompile_headers(virad_pch PRIVATE ${VIRAD_COMMON_HEADERS})
if(VIRAD_TESTS)
    find_package(GTest REQUIRED)
    add_library(virad_test_pch OBJECT ${CMAKE_BINARY_DIR}/pch/pch.cpp)
    set_target_properties(virad_test_pch PROPERTIES CXX_COMPILER_LAUNCHER "${VIRAD_PCH_LAUNCHER}")
    target_link_libraries(virad_test_pch PRIVATE GTest::gtest GTest::gmock) # its settings must be the tests' own
    target_precompile_headers(virad_test_pch PRIVATE ${VIRAD_COMMON_HEADERS} <gmock/gmock.h> <gtest/gtest.h>)
endif()

function(virad_add_folders parent)
    file(GLOB lists CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${parent}/*/CMakeLists.txt)
    foreach(list IN LISTS lists)
        get_filename_component(folder ${list} DIRECTORY)
        add_subdirectory(${folder})
    endforeach()
endfunction()

# Every folder of the engine and the client, for programs that must know all classes: content and scripts name
# some that no code uses.
function(virad_all_folders out)
    file(GLOB lists RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS
        ${CMAKE_SOURCE_DIR}/engine/*/CMakeLists.txt ${CMAKE_SOURCE_DIR}/client/*/CMakeLists.txt)
    list(TRANSFORM lists REPLACE "/CMakeLists.txt$" "")
    set(${out} ${lists} PARENT_SCOPE)
endfunction()

function(virad_target_name folder out)
    string(REPLACE "/" "_" name ${folder})
    set(${out} ${name} PARENT_SCOPE)
endfunction()

function(virad_folder)
    cmake_parse_arguments(arg "" "" "DEPENDS;LIBRARIES" ${ARGN})
    file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    virad_target_name(${folder} name)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp *.h)
    list(FILTER sources EXCLUDE REGEX "/main\\.cpp$") # belongs to the program that is built from the folder
    add_library(${name} OBJECT ${sources})
    set_target_properties(${name} PROPERTIES LINKER_LANGUAGE CXX)
    target_precompile_headers(${name} REUSE_FROM virad_pch)
    target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC Threads::Threads ${arg_LIBRARIES})
    set_property(GLOBAL PROPERTY VIRAD_DEPENDS_${name} "${arg_DEPENDS}")
    set_property(GLOBAL PROPERTY VIRAD_LIBRARIES_${name} "${arg_LIBRARIES}")
    # Headers of the folders below need their libraries' include paths too; linking happens at the end.
    foreach(folder IN LISTS arg_DEPENDS)
        virad_target_name(${folder} below)
        target_include_directories(${name} PUBLIC
            $<TARGET_PROPERTY:${below},INTERFACE_INCLUDE_DIRECTORIES>)
    endforeach()
endfunction()

# All folders that the given ones stand on, themselves included.
function(virad_closure out)
    set(open ${ARGN})
    set(closed)
    while(open)
        list(POP_FRONT open folder)
        virad_target_name(${folder} name)
        if(NOT name IN_LIST closed)
            list(APPEND closed ${name})
            get_property(depends GLOBAL PROPERTY VIRAD_DEPENDS_${name})
            list(APPEND open ${depends})
        endif()
    endwhile()
    set(${out} ${closed} PARENT_SCOPE)
endfunction()

# Links a program with folders and with everything below them.
function(virad_link_folders target)
    virad_closure(names ${ARGN})
    foreach(name IN LISTS names)
        get_property(libraries GLOBAL PROPERTY VIRAD_LIBRARIES_${name})
        target_sources(${target} PRIVATE $<TARGET_OBJECTS:${name}>)
        target_link_libraries(${target} PRIVATE ${libraries})
        target_include_directories(${target} PRIVATE
            $<TARGET_PROPERTY:${name},INTERFACE_INCLUDE_DIRECTORIES>)
    endforeach()
    target_include_directories(${target} PRIVATE ${CMAKE_SOURCE_DIR})
    target_link_libraries(${target} PRIVATE Threads::Threads)
endfunction()
