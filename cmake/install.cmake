# `cmake --install`: the libraries and the host share one folder, since the host looks for the plug-in and its settings
# next to itself. A link in bin/ leads to it.
include(GNUInstallDirs)
set(home "${CMAKE_INSTALL_LIBDIR}/zvqlru")

set(installed zvqlru zvframework zvsimulation zvhost)
set_target_properties(${installed} PROPERTIES INSTALL_RPATH "$ORIGIN")
install(TARGETS ${installed} DESTINATION "${home}")
install(DIRECTORY host/driver DESTINATION "${home}")
install(FILES plugin/public/zvqlru_service.h TYPE INCLUDE)

# The settings name the driver's folder, which is known only when installing: --prefix may change it.
string(CONFIGURE [[
  cmake_path(ABSOLUTE_PATH CMAKE_INSTALL_PREFIX NORMALIZE OUTPUT_VARIABLE prefix)
  cmake_path(APPEND prefix "@home@" OUTPUT_VARIABLE folder)
  cmake_path(APPEND prefix "@CMAKE_INSTALL_BINDIR@" OUTPUT_VARIABLE programs)
  cmake_path(APPEND folder driver OUTPUT_VARIABLE driver_folder)
  configure_file("@CMAKE_SOURCE_DIR@/host/settings.ini" "@CMAKE_BINARY_DIR@/installed/settings.ini")
  file(INSTALL "@CMAKE_BINARY_DIR@/installed/settings.ini" DESTINATION "${folder}")

  cmake_path(RELATIVE_PATH folder BASE_DIRECTORY "${programs}")
  file(CREATE_LINK "${folder}/zvhost" "@CMAKE_BINARY_DIR@/installed/zvhost" SYMBOLIC)
  file(INSTALL "@CMAKE_BINARY_DIR@/installed/zvhost" DESTINATION "${programs}")
]] script @ONLY)
install(CODE "${script}")
