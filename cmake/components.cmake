# A component is a folder of the source tree. `component(name folder USES other components)` makes three things of it:
#   name            an interface target; a target that links it may include the component's headers and those of the components it uses
#   name_objects    its source files, compiled with no other headers in reach (absent when it has none)
# Each component's headers are reached through a folder of their own that holds nothing but a link to the component, so an include
# against the allowed directions does not compile. Headers are always named by their path from the top: "plugin/boards/table.h".
# A folder of a component that is a component itself is left out of the enclosing one: name it with WITHOUT.
function(component name folder)
  cmake_parse_arguments(ARG "" "" "USES;WITHOUT" ${ARGN})
  set(root "${CMAKE_BINARY_DIR}/include/${name}")
  get_filename_component(parent "${root}/${folder}" DIRECTORY)
  file(MAKE_DIRECTORY "${parent}")
  file(CREATE_LINK "${CMAKE_SOURCE_DIR}/${folder}" "${root}/${folder}" SYMBOLIC)

  add_library(${name} INTERFACE)
  target_include_directories(${name} INTERFACE "${root}")
  # source locations name files by their path in the repository
  target_compile_options(${name} INTERFACE "-fmacro-prefix-map=${root}/=")
  target_link_libraries(${name} INTERFACE ${ARG_USES})

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS "${folder}/*.cpp")
  foreach(inner ${ARG_WITHOUT})
    list(FILTER sources EXCLUDE REGEX "/${folder}/${inner}/")
  endforeach()
  if(sources)
    add_library(${name}_objects OBJECT ${sources})
    target_link_libraries(${name}_objects PRIVATE ${name})
    target_precompile_headers(${name}_objects REUSE_FROM standard_headers)
  endif()
endfunction()

# The object files of the given components, for the library that they make up. No code refers to a registered class, and a
# linker drops unreferenced objects from a static archive: so components are never archives.
function(add_components target)
  foreach(name ${ARGN})
    if(TARGET ${name}_objects)
      target_sources(${target} PRIVATE $<TARGET_OBJECTS:${name}_objects>)
    endif()
  endforeach()
endfunction()

# A header that includes every file of a catalogue, named after its folder: "framework_status_catalogue.h".
function(index_catalogue target folder)
  file(GLOB headers CONFIGURE_DEPENDS RELATIVE "${CMAKE_SOURCE_DIR}" "${folder}/*.h")
  list(TRANSFORM headers REPLACE ".+" "#include \"\\0\"\n")
  string(JOIN "" lines ${headers})
  string(REPLACE "/" "_" name "${folder}")
  file(CONFIGURE OUTPUT "include/catalogues/${name}.h" CONTENT "${lines}")
  target_include_directories(${target} PRIVATE "${CMAKE_BINARY_DIR}/include/catalogues")
endfunction()

# The standard headers that nearly every file includes are compiled once.
file(CONFIGURE OUTPUT standard_headers.cpp CONTENT "")
add_library(standard_headers OBJECT "${CMAKE_BINARY_DIR}/standard_headers.cpp")
target_precompile_headers(standard_headers PRIVATE <algorithm> <array> <cmath> <functional> <map> <memory> <mutex>
  <optional> <source_location> <span> <string> <variant> <vector>)
