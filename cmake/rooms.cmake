# A room is a folder of the source tree. `room(name folder USES other rooms)` makes three things of it:
#   name            an interface target; whoever links it may include the room's headers and those of the rooms it uses
#   name_objects    its source files, compiled with no other headers in reach (absent when it has none)
# Each room's headers are reached through a folder of their own that holds nothing but a link to the room, so an include
# against the allowed directions does not compile. Headers are always named by their path from the top: "plugin/boards/table.h".
# A folder of a room that is a room itself is left out of the outer one: name it with WITHOUT.
function(room name folder)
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
  endif()
endfunction()

# The object files of the given rooms, for the library that they make up. Registered classes are named by nobody, and a
# linker drops what nobody names from a static archive: so rooms are never archives.
function(add_rooms target)
  foreach(name ${ARGN})
    if(TARGET ${name}_objects)
      target_sources(${target} PRIVATE $<TARGET_OBJECTS:${name}_objects>)
    endif()
  endforeach()
endfunction()
