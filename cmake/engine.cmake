# How each library, program and test of the tree is made.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)

find_package(Threads REQUIRED)

# Floating-point results are part of what the engine promises: no contraction, never -ffast-math.
add_compile_options(-Wall -Wextra -Werror -ffp-contract=off)
# A text of the game's data is never a format: every function that formats lets the compiler check its calls.
add_compile_options(-Werror=format-security -Wmissing-format-attribute)
# Vector arguments pass only between functions of one source file, so how other compilers would pass them is no matter.
add_compile_options(-Wno-psabi)

# g++ 12 sees overlapping copies in std::string's own assignment.
add_compile_options(-Wno-restrict)
if(NOT ENGINE_TESTS AND NOT ENGINE_BENCH)
  # A warning that is new with a player's compiler does not keep the game from starting.
  add_compile_options(-Wno-error)
endif()

if(ENGINE_SANITIZE OR ENGINE_SANITIZE_THREADS)
  # g++ 12 sees uninitialised values in the standard library once the sanitizers have rewritten it.
  add_compile_options(-Wno-maybe-uninitialized)
endif()
if(ENGINE_SANITIZE)
  # Light optimisation keeps the pixel loops bearable under the sanitizers.
  set(CMAKE_CXX_FLAGS_DEBUG "-O1 -g1")
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined -static-libubsan)
  # At a fixed address: nothing is relocated when a program starts, which each of the tests does anew.
  add_compile_options(-fno-pie)
  add_link_options(-no-pie)
elseif(ENGINE_SANITIZE_THREADS)
  set(CMAKE_CXX_FLAGS_DEBUG "-O1 -g1")
  add_compile_options(-fsanitize=thread)
  add_link_options(-fsanitize=thread)
endif()

# ninja cuts the names of headers at an apostrophe or an ampersand, and would find everything changed at each start. The
# compiler's lists of headers name them from the build folder instead.
if(CMAKE_GENERATOR STREQUAL "Ninja" AND PROJECT_SOURCE_DIR MATCHES "['&]")
  file(RELATIVE_PATH up ${PROJECT_BINARY_DIR} ${PROJECT_SOURCE_DIR})
  string(REPLACE " " "\\ " root ${PROJECT_SOURCE_DIR})
  string(REGEX REPLACE "[][\\.*^$|]" "\\\\\\0" root ${root})
  file(WRITE ${PROJECT_BINARY_DIR}/headers.sed "s|${root}/|${up}|g\n")
  list(APPEND CMAKE_CXX_COMPILE_OBJECT "sed -i -f headers.sed <DEP_FILE>")
endif()

# precompiled_headers(NAME header ...): for targets with the same options to reuse. Sources still include what they use:
# ./bench builds without these.
function(precompiled_headers name)
  file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp CONTENT "")
  add_library(${name} OBJECT ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
  target_precompile_headers(${name} PRIVATE ${ARGN})
endfunction()

set(STANDARD_HEADERS <algorithm> <array> <cmath> <cstdint> <cstring> <functional> <map> <memory> <optional> <span>
  <string> <string_view> <utility> <variant> <vector>)
precompiled_headers(standard_headers ${STANDARD_HEADERS})

# subfolders(OUT): the names of the folders beside the calling CMakeLists.txt.
function(subfolders out)
  file(GLOB entries CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} *)
  list(REMOVE_ITEM entries CMakeLists.txt)
  set(${out} ${entries} PARENT_SCOPE)
endfunction()

# engine_library(NAME [OBJECT] USES folder ...): the folder's sources as one library, with src/ as the only include
# root. OBJECT is for folders that register themselves before main: nothing names their objects, so a static library
# would lose them.
function(engine_library name)
  cmake_parse_arguments(ARG "OBJECT" "" "USES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
  if(ARG_OBJECT)
    add_library(${name} OBJECT ${sources})
  else()
    add_library(${name} STATIC ${sources})
    set_property(GLOBAL APPEND PROPERTY ENGINE_LIBRARIES ${name})
  endif()
  target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${ARG_USES} Threads::Threads)
  if(NOT name STREQUAL platform)  # it has the options of the host's libraries
    target_precompile_headers(${name} REUSE_FROM standard_headers)
  endif()
  # Read by the test that guards the arrows between the folders.
  list(JOIN ARG_USES " " uses)
  set_property(GLOBAL APPEND PROPERTY ENGINE_FOLDERS "${name}: ${uses}")
endfunction()
