# room(name SOURCES... USES...): one library a folder, with the Qt headers compiled once.
function(room name)
  cmake_parse_arguments(A "" "" "SOURCES;USES" ${ARGN})
  add_library(${name} STATIC ${A_SOURCES})
  target_link_libraries(${name} PUBLIC ${A_USES})
  qt_headers(${name})
endfunction()

# test(name USES...): tests/name.cpp, run without a display.
function(test name)
  cmake_parse_arguments(A "" "" "USES" ${ARGN})
  add_executable(test_${name} tests/${name}.cpp)
  target_link_libraries(test_${name} PRIVATE ${A_USES} Qt6::Test)
  qt_headers(test_${name})
  add_test(NAME ${name} COMMAND test_${name})
  set_tests_properties(${name} PROPERTIES TIMEOUT 300 ENVIRONMENT
    "QT_QPA_PLATFORM=offscreen;CLINIC_SOURCE=${CMAKE_SOURCE_DIR};CLINIC_PICTURES=${CMAKE_SOURCE_DIR}/build/pictures;ASAN_OPTIONS=detect_leaks=0;UBSAN_OPTIONS=print_stacktrace=1")
endfunction()

# What nearly every file includes is compiled once for the whole tree.
file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/qt_headers.cpp CONTENT "// Carries the precompiled header.\n")
add_library(qt_headers STATIC ${CMAKE_BINARY_DIR}/qt_headers.cpp)
set_target_properties(qt_headers PROPERTIES AUTOMOC OFF AUTORCC OFF)
target_link_libraries(qt_headers PRIVATE Qt6::Core)
target_precompile_headers(qt_headers PRIVATE <QByteArray> <QDate> <QHash> <QList> <QObject> <QString>
  <QStringList> <QVariant> <functional> <memory> <optional> <vector>)
function(qt_headers name)
  target_precompile_headers(${name} REUSE_FROM qt_headers)
endfunction()
