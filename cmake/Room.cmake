# varnex_room(NAME [USES ROOM...] [LIBRARIES TARGET...] [TEST_LIBRARIES TARGET...])
#
# One folder under src/ is one room: the library varnex_NAME of its *.cpp, and the test program
# varnex_NAME_test of its *_test.cpp. USES names the rooms whose headers it may include; the rooms
# that those use are open to it as well.
#
# What all test programs are built with is the target VARNEX_TEST_SUPPORT. With VARNEX_PRECOMPILE, all
# sources share the precompiled headers of VARNEX_COMMON_HEADERS. Folders may name others for their rooms.
set(VARNEX_TEST_SUPPORT varnex_test_support)
set(VARNEX_COMMON_HEADERS varnex_common_headers)

if(VARNEX_PRECOMPILE)
  add_library(varnex_common_headers OBJECT cmake/common_headers.cpp)
  target_link_libraries(varnex_common_headers PRIVATE varnex_flags Boost::chrono Boost::date_time Boost::filesystem
    Boost::program_options Boost::thread GTest::gmock)
  target_precompile_headers(varnex_common_headers PRIVATE cmake/common_headers.h)
endif()

function(varnex_room NAME)
  cmake_parse_arguments(ROOM "" "" "USES;LIBRARIES;TEST_LIBRARIES" ${ARGN})
  list(TRANSFORM ROOM_USES PREPEND varnex_)

  file(GLOB sources CONFIGURE_DEPENDS "${CMAKE_CURRENT_SOURCE_DIR}/*.cpp")
  set(tests ${sources})
  list(FILTER sources EXCLUDE REGEX "_test\\.cpp$")
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")

  # Qt's code generator does not notice by itself that a class has come in a new file.
  file(REMOVE "${CMAKE_CURRENT_BINARY_DIR}/varnex_${NAME}_autogen/timestamp"
    "${CMAKE_CURRENT_BINARY_DIR}/varnex_${NAME}_test_autogen/timestamp")

  add_library(varnex_${NAME} STATIC ${sources})
  target_link_libraries(varnex_${NAME} PUBLIC varnex_flags ${ROOM_USES} ${ROOM_LIBRARIES})
  if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang") # Tests are left out: most of them have one thread.
    target_compile_options(varnex_${NAME} PRIVATE -Werror=thread-safety)
  endif()
  if(VARNEX_PRECOMPILE)
    target_precompile_headers(varnex_${NAME} REUSE_FROM ${VARNEX_COMMON_HEADERS})
  endif()

  if(tests AND GTest_FOUND)
    add_executable(varnex_${NAME}_test ${tests})
    target_link_libraries(varnex_${NAME}_test PRIVATE ${ROOM_TEST_LIBRARIES} varnex_${NAME} ${VARNEX_TEST_SUPPORT})
    if(VARNEX_PRECOMPILE)
      target_precompile_headers(varnex_${NAME}_test REUSE_FROM ${VARNEX_COMMON_HEADERS})
    else()
      target_precompile_headers(varnex_${NAME}_test REUSE_FROM ${VARNEX_TEST_SUPPORT})
    endif()
    add_test(NAME ${NAME} COMMAND varnex_${NAME}_test)
  endif()
endfunction()

# varnex_program(NAME SOURCE... [USES ROOM...]): one of the programs that people run.
function(varnex_program NAME)
  cmake_parse_arguments(PROGRAM "" "" "USES" ${ARGN})
  list(TRANSFORM PROGRAM_USES PREPEND varnex_)
  add_executable(${NAME} ${PROGRAM_UNPARSED_ARGUMENTS})
  target_link_libraries(${NAME} PRIVATE ${PROGRAM_USES})
endfunction()
