# For modules: shared libraries that the program loads while it runs.
#   find_package(zorv REQUIRED)
#   zorv_module(hello hello.cpp)    makes hello.zrx
get_filename_component(zorv_ROOT "${CMAKE_CURRENT_LIST_DIR}/../../.." ABSOLUTE)

if(NOT TARGET zorv::zorv)
    add_library(zorv::zorv INTERFACE IMPORTED)
    set_target_properties(zorv::zorv PROPERTIES
        INTERFACE_INCLUDE_DIRECTORIES "${zorv_ROOT}/include/zorv"
        INTERFACE_COMPILE_FEATURES cxx_std_20)
    foreach(library core database gi geometry runtime ui pal imaging)
        set_property(TARGET zorv::zorv APPEND PROPERTY
            INTERFACE_LINK_LIBRARIES "${zorv_ROOT}/lib/libzr${library}.so")
    endforeach()
endif()

function(zorv_module name)
    set(version "${CMAKE_CURRENT_BINARY_DIR}/zorv_version.cpp")  # so that no other program takes it by mistake
    file(CONFIGURE OUTPUT "${version}" CONTENT "extern \"C\" const char zrrxBuiltFor[] = \"@headers_version@\";\n")
    add_library(${name} MODULE ${ARGN} "${version}")
    string(TOLOWER ${name} file)  # the program looks for small letters
    set_target_properties(${name} PROPERTIES PREFIX "" OUTPUT_NAME ${file} SUFFIX .zrx)
    target_link_libraries(${name} PRIVATE zorv::zorv)
endfunction()
