# Compiles the stroke fonts with the same code as the COMPILE command.
add_executable(compile_shapes ${CMAKE_SOURCE_DIR}/tools/compile_shapes.cpp)
target_link_libraries(compile_shapes PRIVATE fonts)
file(GLOB shape_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/support/*.shp)
set(compiled_shapes "")
foreach(source ${shape_sources})
    get_filename_component(name ${source} NAME_WE)
    set(compiled ${CMAKE_BINARY_DIR}/share/zorv/support/${name}.shx)
    add_custom_command(OUTPUT ${compiled} COMMAND compile_shapes ${source} ${compiled}
        DEPENDS compile_shapes ${source} VERBATIM)
    list(APPEND compiled_shapes ${compiled})
endforeach()
add_custom_target(stroke_fonts ALL DEPENDS ${compiled_shapes})
