# library(name SOURCES... USES...): one library a folder, with the Qt headers compiled once.
function(library name)
  cmake_parse_arguments(A "" "" "SOURCES;USES" ${ARGN})
  add_library(${name} STATIC ${A_SOURCES})
  target_link_libraries(${name} PUBLIC ${A_USES})
  qt_headers(${name})
endfunction()

# test(name USES...): tests/name.cpp, run without a display. Most of them copy the sample clinic.
function(test name)
  cmake_parse_arguments(A "" "" "USES" ${ARGN})
  add_executable(test_${name} tests/${name}.cpp)
  target_link_libraries(test_${name} PRIVATE ${A_USES} Qt6::Test)
  qt_headers(test_${name})
  add_dependencies(test_${name} lay_sample_clinic)
  add_test(NAME ${name} COMMAND test_${name})
  set_tests_properties(${name} PROPERTIES TIMEOUT 600 ENVIRONMENT
    "QT_QPA_PLATFORM=offscreen;CLINIC_SOURCE=${CMAKE_SOURCE_DIR};CLINIC_PICTURES=${CMAKE_SOURCE_DIR}/build/pictures;ASAN_OPTIONS=detect_leaks=0;UBSAN_OPTIONS=print_stacktrace=1")
endfunction()

# What nearly every file includes is compiled once for the whole tree: for cores, for windows and for tests.
file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/qt_headers.cpp CONTENT "// Carries the precompiled header.\n")
function(precompiled kind module)
  add_library(${kind}_headers STATIC ${CMAKE_BINARY_DIR}/qt_headers.cpp)
  set_target_properties(${kind}_headers PROPERTIES AUTOMOC OFF AUTORCC OFF)
  target_link_libraries(${kind}_headers PRIVATE ${module})
  target_precompile_headers(${kind}_headers PRIVATE ${ARGN})
endfunction()
set(core <QByteArray> <QDate> <QDir> <QFile> <QHash> <QList> <QMap> <QObject> <QRegularExpression> <QSet> <QString>
  <QStringList> <QVariant> <QAbstractTableModel> <array> <functional> <memory> <optional> <variant> <vector>)
set(windows ${core} <QApplication> <QBoxLayout> <QCheckBox> <QComboBox> <QDialog> <QKeyEvent> <QLabel> <QLineEdit>
  <QMainWindow> <QMenu> <QPainter> <QPushButton> <QSpinBox> <QStyledItemDelegate> <QTableView> <QTimer>)
precompiled(core Qt6::Core ${core})
precompiled(windows Qt6::Widgets ${windows})
precompiled(test "Qt6::Widgets;Qt6::Network;Qt6::Test" ${windows} <QTemporaryDir> <QTest> <QUdpSocket> <filesystem>)

# Whatever uses a window is compiled as one.
function(qt_headers name)
  set(kind core)
  get_target_property(used ${name} LINK_LIBRARIES)
  foreach(library IN LISTS used)
    if(TARGET ${library})
      get_target_property(headers ${library} PRECOMPILE_HEADERS_REUSE_FROM)
    endif()
    if(library STREQUAL Qt6::Test)
      set(kind test)
      break()
    elseif(library STREQUAL Qt6::Widgets OR headers STREQUAL windows_headers)
      set(kind windows)
    endif()
  endforeach()
  target_precompile_headers(${name} REUSE_FROM ${kind}_headers)
endfunction()
