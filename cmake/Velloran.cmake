# What a folder's CMakeLists.txt says in one line. Sources are whatever the folder holds, and its sub-folders as
# far as these have no CMakeLists.txt of their own.

function(_velloran_sources out)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS "${CMAKE_CURRENT_SOURCE_DIR}/*.cpp")
  file(GLOB_RECURSE others CONFIGURE_DEPENDS "${CMAKE_CURRENT_SOURCE_DIR}/*CMakeLists.txt")
  foreach(file ${others})
    get_filename_component(folder ${file} DIRECTORY)
    if(NOT folder STREQUAL CMAKE_CURRENT_SOURCE_DIR)
      list(FILTER sources EXCLUDE REGEX "^${folder}/")
    endif()
  endforeach()
  set(${out} ${sources} PARENT_SCOPE)
endfunction()

# velloran_library(name links...)
function(velloran_library name)
  _velloran_sources(sources)
  if(NOT sources)  # headers only
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE "${PROJECT_SOURCE_DIR}/src")
    target_link_libraries(${name} INTERFACE velloran_flags ${ARGN})
    return()
  endif()
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC "${PROJECT_SOURCE_DIR}/src")
  target_link_libraries(${name} PUBLIC velloran_flags ${ARGN})
  target_precompile_headers(${name} REUSE_FROM standard_headers)
endfunction()

# velloran_link_whole(name): every program that links the library gets all of it. For classes that only data
# name, which the linker would drop.
function(velloran_link_whole name)
  get_target_property(kind ${name} TYPE)
  if(kind STREQUAL "STATIC_LIBRARY")
    target_link_libraries(${name} INTERFACE $<TARGET_OBJECTS:${name}>)
  endif()
endfunction()

# velloran_program(name links...): a tool or the game; lands in the top of the build folder.
function(velloran_program name)
  _velloran_sources(sources)
  if(NOT sources)
    return()
  endif()
  add_executable(${name} ${sources})
  target_include_directories(${name} PRIVATE "${PROJECT_SOURCE_DIR}/src")
  target_link_libraries(${name} PRIVATE velloran_flags ${ARGN})
  target_precompile_headers(${name} REUSE_FROM standard_headers)
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY "${PROJECT_BINARY_DIR}")
endfunction()

# velloran_test(name links...): one GoogleTest program for the folder, run from the project's top folder.
function(velloran_test name)
  _velloran_sources(sources)
  if(NOT sources)
    return()
  endif()
  add_executable(${name} ${sources})
  target_include_directories(${name} PRIVATE "${PROJECT_SOURCE_DIR}/src" "${PROJECT_SOURCE_DIR}/tests")
  target_link_libraries(${name} PRIVATE velloran_flags ${ARGN} GTest::gtest GTest::gtest_main)
  target_precompile_headers(${name} REUSE_FROM standard_headers)
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY "${PROJECT_BINARY_DIR}/tests")
  add_test(NAME ${name} COMMAND ${name} WORKING_DIRECTORY "${PROJECT_SOURCE_DIR}")
  set_tests_properties(${name} PROPERTIES ENVIRONMENT
    "SDL_VIDEODRIVER=offscreen;SDL_AUDIODRIVER=dummy;ALSOFT_DRIVERS=null;VELLORAN_CONTENT=${VELLORAN_CONTENT};LSAN_OPTIONS=suppressions=${PROJECT_SOURCE_DIR}/tests/support/leaks.txt:print_suppressions=0" TIMEOUT 600)
endfunction()
