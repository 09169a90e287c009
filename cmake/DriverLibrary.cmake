# driver_library(NAME [RESOURCES file.rc] SOURCES ... [INCLUDE folders])
#
# Builds a library that the platform loads by name, NAME.dll in the folder of driver files, from a static
# library NAME_code that tests may link as well. It sees the platform's published headers, common/ and its
# own folders, and nothing below that seam.
function(driver_library name)
  cmake_parse_arguments(arg "" "RESOURCES" "SOURCES;INCLUDE" ${ARGN})
  add_library(${name}_code STATIC ${arg_SOURCES})
  target_include_directories(${name}_code PUBLIC ${arg_INCLUDE})
  target_link_libraries(${name}_code PUBLIC common)
  target_precompile_headers(${name}_code REUSE_FROM common)

  file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/${name}_empty.cpp "")
  add_library(${name} MODULE ${CMAKE_CURRENT_BINARY_DIR}/${name}_empty.cpp)
  target_link_libraries(${name} PRIVATE -Wl,--whole-archive ${name}_code -Wl,--no-whole-archive platform_shared)
  set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX ".dll" LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/drivers)
  set_property(GLOBAL APPEND PROPERTY LOADED_BY_NAME ${name})
  if(PRINTDESK_SANITIZE)
    # The sanitizers' own functions come from the program that loads the library, so the linker lets it lack
    # others as well. A program made of the same code may not lack any.
    file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/${name}_whole.cpp "int main() {}")
    add_executable(${name}_whole ${CMAKE_CURRENT_BINARY_DIR}/${name}_whole.cpp)
    target_link_libraries(${name}_whole PRIVATE -Wl,--whole-archive ${name}_code -Wl,--no-whole-archive platform_shared)
    add_dependencies(${name} ${name}_whole)
  endif()
  if(arg_RESOURCES)
    compile_resources(${name} ${arg_RESOURCES})
  endif()
endfunction()

# resource_library(NAME SOURCES script.rc ...): a library that holds nothing but resources, such as texts in
# several languages; it lies beside the others as NAME.dll.
function(resource_library name)
  cmake_parse_arguments(arg "" "" "SOURCES" ${ARGN})
  set(includes)
  foreach(script IN LISTS arg_SOURCES)
    cmake_path(ABSOLUTE_PATH script NORMALIZE)
    string(APPEND includes "#include \"${script}\"\n")
  endforeach()
  file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/${name}.rc CONTENT "${includes}")
  file(CONFIGURE OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/${name}_empty.cpp CONTENT "")
  add_library(${name} MODULE ${CMAKE_CURRENT_BINARY_DIR}/${name}_empty.cpp)
  set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX ".dll" LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/drivers)
  set_property(GLOBAL APPEND PROPERTY LOADED_BY_NAME ${name})
  compile_resources(${name} ${CMAKE_CURRENT_BINARY_DIR}/${name}.rc)
endfunction()

# compile_resources(TARGET file.rc): puts the resources of a script into the library. The script may include
# headers that number its controls, by paths from the project's root, and the platform's for the styles.
function(compile_resources target script)
  cmake_path(ABSOLUTE_PATH script NORMALIZE)
  set(binary ${CMAKE_CURRENT_BINARY_DIR}/${target}.res)
  set(assembly ${CMAKE_CURRENT_BINARY_DIR}/${target}_resources.S)
  add_custom_command(OUTPUT ${binary}
                     COMMAND resource_compiler -I ${CMAKE_SOURCE_DIR}/platform/include -I ${CMAKE_SOURCE_DIR} ${script} ${binary}
                     DEPENDS resource_compiler ${script} DEPFILE ${binary}.d VERBATIM)
  file(CONFIGURE OUTPUT ${assembly} CONTENT [[
    .section .rodata
    .global platform_module_resources
    .global platform_module_resources_end
    .balign 16
platform_module_resources:
    .incbin "@binary@"
platform_module_resources_end:
    .byte 0
    .section .note.GNU-stack,"",%progbits
]] @ONLY)
  set_source_files_properties(${assembly} PROPERTIES OBJECT_DEPENDS ${binary})
  target_sources(${target} PRIVATE ${assembly})
endfunction()
