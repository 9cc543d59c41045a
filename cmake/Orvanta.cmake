# SPDX-License-Identifier: LGPL-2.0-or-later
# How the suite's targets are made. Every library, plug-in and test goes through these functions,
# so that what all of them share is said here and nowhere else.

option(ORVANTA_SANITIZE "Build with the address and undefined-behaviour sanitizers" OFF)
if(ORVANTA_SANITIZE)
    add_compile_options(-fsanitize=address,undefined -fno-omit-frame-pointer)
    add_link_options(-fsanitize=address,undefined)
    # Qt never frees its screens. Whatever else is found fails the test that does it.
    set(ORVANTA_SANITIZE_ENVIRONMENT ";ASAN_OPTIONS=detect_leaks=0;UBSAN_OPTIONS=halt_on_error=1:print_stacktrace=1:suppressions=${CMAKE_SOURCE_DIR}/cmake/undefined.supp")
endif()

set(CMAKE_CXX_STANDARD 17)
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG")
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
set(CMAKE_CXX_COMPILE_OPTIONS_PIE -fPIC) # programs and libraries can then share one precompiled header

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/compile)
    add_compile_options(-fpch-preprocess)
endif()

# Qt's headers are compiled once, in cmake/precompiled; whoever uses them needs the same Qt modules in reach
# and the same translation domain.
set(ORVANTA_PRECOMPILED qtheaders)
set(ORVANTA_DOMAIN orvanta)

# orvanta_translation_domain(tarvolibs)
# From here on, this folder and those below it take their translations from a catalog of their own.
macro(orvanta_translation_domain domain)
    remove_definitions(-DTRANSLATION_DOMAIN=\"${ORVANTA_DOMAIN}\")
    add_definitions(-DTRANSLATION_DOMAIN=\"${domain}\")
    get_target_property(headers qtheaders PRECOMPILE_HEADERS)
    add_library(${domain}headers OBJECT ${CMAKE_SOURCE_DIR}/cmake/precompiled/qtheaders.cpp)
    target_link_libraries(${domain}headers PRIVATE Qt5::Core Qt5::Gui Qt5::Xml)
    target_precompile_headers(${domain}headers PRIVATE ${headers})
    set(ORVANTA_PRECOMPILED ${domain}headers)
    set(ORVANTA_DOMAIN ${domain})
endmacro()

function(orvanta_share_qt_headers target)
    target_link_libraries(${target} PRIVATE Qt5::Core Qt5::Gui Qt5::Xml)
    target_precompile_headers(${target} REUSE_FROM ${ORVANTA_PRECOMPILED})
endfunction()

# Installed libraries have a folder of their own. Whatever needs them finds them from where it lies itself, under any prefix.
set(ORVANTA_INSTALL_LIBDIR ${KDE_INSTALL_LIBDIR}/orvanta)
function(orvanta_find_libraries_from folder)
    file(RELATIVE_PATH path /${folder} /${ORVANTA_INSTALL_LIBDIR})
    set_target_properties(${ARGN} PROPERTIES INSTALL_RPATH "$ORIGIN/${path}")
endfunction()

# orvanta_library(vyodf SOURCES a.cpp … PUBLIC libraries … PRIVATE libraries …)
# A shared library (or, with STATIC, one linked into its users) whose exported classes carry VYODF_EXPORT from "vyodf_export.h".
function(orvanta_library name)
    cmake_parse_arguments(ARG "STATIC" "" "SOURCES;PUBLIC;PRIVATE" ${ARGN})
    if(ARG_STATIC)
        add_library(${name} STATIC ${ARG_SOURCES})
    else()
        add_library(${name} SHARED ${ARG_SOURCES})
        install(TARGETS ${name} LIBRARY DESTINATION ${ORVANTA_INSTALL_LIBDIR})
        orvanta_find_libraries_from(${ORVANTA_INSTALL_LIBDIR} ${name})
    endif()
    generate_export_header(${name} BASE_NAME ${name})
    target_include_directories(${name} PUBLIC ${CMAKE_CURRENT_SOURCE_DIR} ${CMAKE_CURRENT_BINARY_DIR})
    target_link_libraries(${name} PUBLIC ${ARG_PUBLIC} PRIVATE ${ARG_PRIVATE})
    orvanta_share_qt_headers(${name})
endfunction()

# orvanta_service(target vy/filter)
# The target that builds all plug-ins of a service type, which is written as a folder in lower case.
function(orvanta_service variable service)
    string(REPLACE "/" "-" target "plugins-${service}")
    if(NOT TARGET ${target})
        add_custom_target(${target})
    endif()
    set(${variable} ${target} PARENT_SCOPE)
endfunction()

# orvanta_plugin(abaconpart FOLDER vy/part SOURCES … LIBRARIES … LOADS pellet/shape …)
# A plug-in that the suite finds under its service type. Nothing links to it, so it names itself the services whose plug-ins
# it is of little use without: who builds the one gets the others.
function(orvanta_plugin name)
    cmake_parse_arguments(ARG "" "FOLDER" "SOURCES;LIBRARIES;LOADS" ${ARGN})
    kcoreaddons_add_plugin(${name} SOURCES ${ARG_SOURCES} INSTALL_NAMESPACE "orvanta/${ARG_FOLDER}")
    target_link_libraries(${name} PRIVATE ${ARG_LIBRARIES})
    orvanta_share_qt_headers(${name})
    orvanta_find_libraries_from(${KDE_INSTALL_PLUGINDIR}/orvanta/${ARG_FOLDER} ${name})
    orvanta_service(target ${ARG_FOLDER})
    add_dependencies(${target} ${name})
    foreach(service IN LISTS ARG_LOADS)
        orvanta_service(target ${service})
        add_dependencies(${name} ${target})
    endforeach()
endfunction()

# orvanta_test_plugin(probe FOLDER vy/filter SOURCES … LIBRARIES …)
# A plug-in that only tests find: it lies in a folder of its own below "testplugins" and is never installed.
function(orvanta_test_plugin name)
    cmake_parse_arguments(ARG "" "FOLDER" "SOURCES;LIBRARIES" ${ARGN})
    add_library(${name} MODULE ${ARG_SOURCES})
    target_link_libraries(${name} PRIVATE ${ARG_LIBRARIES})
    orvanta_share_qt_headers(${name})
    set(folder ${CMAKE_LIBRARY_OUTPUT_DIRECTORY}/testplugins)
    if(ARG_FOLDER)
        string(APPEND folder /orvanta/${ARG_FOLDER})
    endif()
    set_target_properties(${name} PROPERTIES PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${folder})
endfunction()

# orvanta_tests(LIBRARIES vyodf TESTS VyStoreTest.cpp …)
# One Qt Test program a file. They run without display, session bus and the user's own settings, each with
# a home of its own, and see a screen of 96 dots per inch. Only caches, of fonts above all, are common.
function(orvanta_tests)
    cmake_parse_arguments(ARG "" "" "LIBRARIES;TESTS" ${ARGN})
    foreach(source ${ARG_TESTS})
        get_filename_component(name ${source} NAME_WE)
        add_executable(${name} ${source})
        target_link_libraries(${name} PRIVATE ${ARG_LIBRARIES} Qt5::Test)
        orvanta_share_qt_headers(${name})
        add_test(NAME ${name} COMMAND ${name})
        set(home ${CMAKE_BINARY_DIR}/home/${name})
        set_tests_properties(${name} PROPERTIES
            TIMEOUT $<IF:$<BOOL:${ORVANTA_SANITIZE}>,3000,300>
            ENVIRONMENT "QT_QPA_PLATFORM=offscreen;QT_FONT_DPI=96;LC_ALL=C.UTF-8;HOME=${home};XDG_CONFIG_HOME=${home}/config;XDG_DATA_HOME=${home}/data;XDG_CACHE_HOME=${CMAKE_BINARY_DIR}/home/cache;DBUS_SESSION_BUS_ADDRESS=disabled:${ORVANTA_SANITIZE_ENVIRONMENT}")
    endforeach()
endfunction()

# orvanta_benchmark(VyXmlBenchmark LIBRARIES vyodf)
function(orvanta_benchmark name)
    cmake_parse_arguments(ARG "" "" "LIBRARIES" ${ARGN})
    add_executable(${name} ${name}.cpp main.cpp)
    target_link_libraries(${name} PRIVATE ${ARG_LIBRARIES} Qt5::Widgets benchmark::benchmark)
    orvanta_share_qt_headers(${name})
endfunction()
