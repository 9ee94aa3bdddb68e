# How folders become targets.

set(GROUP_SIZE 14)

# Folders whose loops run over bytes and pixels: without optimisation their tests would crawl.
set(BUSY_FOLDERS
  src/BasicFrameworkCoreLayer/codecs src/BasicFrameworkCoreLayer/core src/BasicFrameworkCoreLayer/images
  src/BasicFrameworkCoreLayer/streams src/PDFObjectLayer/images src/renderer/coverage src/renderer/pixels src/PDFObjectToolsLayer/images
  src/renderer/GraphicsTools/regions src/renderer/GraphicsTools/shadings)

# Loops over pixels gain by half and more, as long as their choices stay free of jumps, which noise makes unforeseeable.
set(VECTOR_UNITS
  src/BasicFrameworkCoreLayer/codecs/GPNGPredictor.cpp src/BasicFrameworkCoreLayer/codecs/GTIFFPredictor.cpp
  src/BasicFrameworkCoreLayer/images/GImageLayout.cpp src/BasicFrameworkCoreLayer/images/GImageResampler.cpp
  src/BasicFrameworkCoreLayer/images/GImageRowWindow.cpp)

# Appends to the list `groups` files that each include some of the units. A set that is too large is halved by the
# next bit of its names' hashes, so a new unit changes its own group and no other. The files hold no absolute path:
# all checkouts share the compiler's cache.
function(append_groups stem bit)
  list(LENGTH ARGN count)
  if(count GREATER GROUP_SIZE)
    set(half0)
    set(half1)
    foreach(unit ${ARGN})
      string(MD5 hash ${unit})
      string(SUBSTRING ${hash} 0 7 hash)
      math(EXPR side "(0x${hash} >> ${bit}) & 1")
      list(APPEND half${side} ${unit})
    endforeach()
    math(EXPR bit "${bit} + 1")
    append_groups(${stem}0 ${bit} ${half0})
    append_groups(${stem}1 ${bit} ${half1})
  elseif(count GREATER 0)
    list(TRANSFORM ARGN REPLACE "(.+)" "#include \"\\1\"\n" OUTPUT_VARIABLE lines)
    list(JOIN lines "" text)
    file(CONFIGURE OUTPUT ${stem}.cpp CONTENT "${text}")
    list(APPEND groups ${stem}.cpp)
  endif()
  set(groups ${groups} PARENT_SCOPE)
endfunction()

# Sets `result` to what must be compiled for all .cpp files below `top`, a path from the root.
function(find_sources result top)
  file(GLOB_RECURSE units CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/${top}/*.cpp)
  set(sources)
  set(folders)
  foreach(unit ${units})
    if(unit IN_LIST VECTOR_UNITS AND NOT LUMARIN_SANITIZE)
      list(APPEND sources ${CMAKE_SOURCE_DIR}/${unit})
      set_source_files_properties(${CMAKE_SOURCE_DIR}/${unit}
        PROPERTIES COMPILE_OPTIONS "-O3;$<$<CXX_COMPILER_ID:GNU>:-fno-split-paths>")
    else()
      get_filename_component(folder ${unit} DIRECTORY)
      list(APPEND folders ${folder})
      list(APPEND units_${folder} ${unit})
    endif()
  endforeach()
  list(REMOVE_DUPLICATES folders)
  foreach(folder ${folders})
    set(groups)
    if(LUMARIN_UNITY)
      append_groups(${CMAKE_BINARY_DIR}/groups/${folder}/group 0 ${units_${folder}})
    else()
      list(TRANSFORM units_${folder} PREPEND ${CMAKE_SOURCE_DIR}/ OUTPUT_VARIABLE groups)
    endif()
    if(LUMARIN_SANITIZE AND folder IN_LIST BUSY_FOLDERS)
      set_source_files_properties(${groups} PROPERTIES COMPILE_OPTIONS -O1)
    endif()
    list(APPEND sources ${groups})
  endforeach()
  set(${result} ${sources} PARENT_SCOPE)
endfunction()

# add_layer(NAME USED...): the folder src/NAME as a target. It is linked whole, since units register themselves. The
# layers that it names, directly or through others, are the ones that it may include from: tests/program-includes reads
# these calls.
function(add_layer name)
  set(LAYERS ${LAYERS} ${name} PARENT_SCOPE)
  set(reach ${name})
  foreach(used ${ARGN})
    if(used IN_LIST LAYERS)
      list(APPEND reach ${${used}_REACH})
    endif()
  endforeach()
  list(REMOVE_DUPLICATES reach)
  set(${name}_REACH ${reach} PARENT_SCOPE)
  add_library(${name} INTERFACE)
  find_sources(sources src/${name})
  if(sources)
    add_library(${name}-units STATIC ${sources})
    target_link_libraries(${name}-units PRIVATE ${ARGN})
    target_link_libraries(${name} INTERFACE $<LINK_LIBRARY:WHOLE_ARCHIVE,${name}-units>)
  endif()
  target_link_libraries(${name} INTERFACE ${ARGN})
endfunction()

# Only this object knows where the checkout is, so that all others are the same in every checkout.
add_library(SourceFolder OBJECT EXCLUDE_FROM_ALL tests/SourceFolder.cpp)
target_compile_definitions(SourceFolder PRIVATE SOURCE_DIR="${CMAKE_SOURCE_DIR}" BINARY_DIR="${CMAKE_BINARY_DIR}")
