# SPDX-License-Identifier: LGPL-2.0-or-later
# "cpack --config build/CPackConfig.cmake" makes a Debian package of what "cmake --install" installs.
set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_NAME orvanta-office)
set(CPACK_PACKAGE_CONTACT "The Orvanta developers")
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "Spreadsheet, project planner, drawings and books")
set(CPACK_PACKAGE_DESCRIPTION "Opens and converts workbooks, text documents and presentations of other programs, too.")
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_PACKAGE_DIRECTORY ${CMAKE_BINARY_DIR})
set(CPACK_STRIP_FILES ON)
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_SECTION editors)

# dpkg-shlibdeps finds the libraries that are linked; these are loaded or read. The fonts are as wide as those of most workbooks from elsewhere.
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS_PRIVATE_DIRS ${CMAKE_BINARY_DIR}/bin)
set(CPACK_DEBIAN_PACKAGE_DEPENDS
    "breeze-icon-theme, fonts-crosextra-caladea, fonts-crosextra-carlito, fonts-liberation2, kross, libqt5sql5-sqlite, libqt5svg5, qt5-image-formats-plugins, shared-mime-info, sonnet-plugins")
include(CPack)
