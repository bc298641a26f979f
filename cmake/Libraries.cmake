# The libraries that rooms may name under LIBRARIES, and the flags that hold for every target.

find_package(Threads REQUIRED)
find_package(OpenSSL 3 REQUIRED)
find_package(Boost 1.74 REQUIRED COMPONENTS chrono date_time filesystem program_options thread)
find_package(PkgConfig REQUIRED)
pkg_check_modules(secp256k1 REQUIRED IMPORTED_TARGET libsecp256k1)
pkg_check_modules(univalue REQUIRED IMPORTED_TARGET libunivalue)
pkg_check_modules(libevent REQUIRED IMPORTED_TARGET libevent_core libevent_extra libevent_pthreads)
pkg_check_modules(miniupnpc REQUIRED IMPORTED_TARGET miniupnpc)
find_library(LEVELDB leveldb REQUIRED) # its own package file also wants the headers of its compressor
add_library(LevelDB INTERFACE)
target_link_libraries(LevelDB INTERFACE "${LEVELDB}")
find_library(ZEROMQ zmq REQUIRED) # with its own package file, the second run would compile its users once more
add_library(ZeroMQ INTERFACE)
target_link_libraries(ZeroMQ INTERFACE "${ZEROMQ}")
find_library(BERKELEY_DB db_cxx-5.3 REQUIRED)
add_library(BerkeleyDB INTERFACE)
target_link_libraries(BerkeleyDB INTERFACE "${BERKELEY_DB}")

# Who only wants the programs lacks these. Tests and benchmarks are left out then.
find_library(GMOCK gmock)
if(GMOCK) # Without it, the package file of GoogleTest would stop everything.
  find_package(GTest QUIET)
endif()
find_package(benchmark QUIET)

# Who wants no windows lacks these. varnex-qt is left out then.
find_package(Qt5 5.15 QUIET COMPONENTS DBus LinguistTools Network Svg Test Widgets)
pkg_check_modules(qrencode QUIET IMPORTED_TARGET libqrencode)
pkg_check_modules(protobuf QUIET IMPORTED_TARGET protobuf-lite)
find_program(PROTOC protoc)
if(Qt5_FOUND AND qrencode_FOUND AND protobuf_FOUND AND PROTOC)
  set(VARNEX_WINDOWS ON)
endif()

add_library(varnex_flags INTERFACE)
target_compile_options(varnex_flags INTERFACE
  -Wall -Wextra -Wpedantic -Wshadow -Wnon-virtual-dtor -Woverloaded-virtual -Wformat=2 -Wno-psabi
  -fstack-protector-strong "-ffile-prefix-map=${PROJECT_SOURCE_DIR}/=")
target_link_options(varnex_flags INTERFACE -Wl,-z,now) # the table of library functions is read-only from the start on
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  target_compile_options(varnex_flags INTERFACE
    # g++ 12 reports these on the plain joining and comparing of strings.
    -Wno-array-bounds -Wno-restrict -Wno-stringop-overflow -Wno-stringop-overread
    -fpch-preprocess) # lets ccache see what a precompiled header holds
endif()
target_compile_definitions(varnex_flags INTERFACE _GLIBCXX_ASSERTIONS BOOST_BIND_GLOBAL_PLACEHOLDERS)
target_include_directories(varnex_flags INTERFACE "${PROJECT_SOURCE_DIR}/src")
if(VARNEX_SANITIZERS)
  target_compile_options(varnex_flags INTERFACE
    -O1 -fsanitize=${VARNEX_SANITIZERS} -fno-sanitize-recover=all -fno-omit-frame-pointer)
  target_link_options(varnex_flags INTERFACE -fsanitize=${VARNEX_SANITIZERS})
elseif(CMAKE_BUILD_TYPE STREQUAL "Release")
  target_compile_definitions(varnex_flags INTERFACE _FORTIFY_SOURCE=2)
endif()
