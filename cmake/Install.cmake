# Exports and installs what PublicInterface.cmake lists.
include(GNUInstallDirs)
include(${CMAKE_CURRENT_LIST_DIR}/PublicInterface.cmake)

# A version script for the linker. It matches mangled names, since the readable name of a template begins with its
# result type: members, static locals, virtual tables, type information and thunks.
function(kx_export target)
    set(patterns ${KX_PUBLIC_C_FUNCTIONS})
    foreach(scope IN LISTS KX_PUBLIC_SCOPES)
        string(LENGTH ${scope} length)
        foreach(prefix N NK ZN ZNK GVZN GVZNK T[VISTC] T[VISTC]N T[hv]*_N T[hv]*_NK)
            list(APPEND patterns _Z${prefix}${length}${scope}*)
        endforeach()
    endforeach()
    list(JOIN patterns ";\n    " patterns)
    set(script ${CMAKE_BINARY_DIR}/exports.map)
    file(CONFIGURE OUTPUT ${script} CONTENT "{\nglobal:\n    ${patterns};\nlocal:\n    *;\n};\n")
    target_link_options(${target} PRIVATE LINKER:--version-script=${script} LINKER:-Bsymbolic-functions)
    set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS ${script})
    if(NOT KX_SANITIZE)
        target_link_options(${target} PRIVATE LINKER:--no-undefined)
    endif()
endfunction()

function(kx_install target)
    set(headers ${CMAKE_INSTALL_INCLUDEDIR}/${target})
    set(package ${CMAKE_INSTALL_LIBDIR}/cmake/${target})
    target_include_directories(${target}
        INTERFACE $<BUILD_INTERFACE:${PROJECT_SOURCE_DIR}/libraries> $<INSTALL_INTERFACE:${headers}>)
    install(TARGETS ${target} EXPORT ${target})
    install(EXPORT ${target} NAMESPACE ${target}:: FILE ${target}Config.cmake DESTINATION ${package})
    install(CODE "
        set(source \"${PROJECT_SOURCE_DIR}/libraries\")
        set(destination \"\${CMAKE_INSTALL_PREFIX}/${headers}\")
        include(\"${CMAKE_CURRENT_FUNCTION_LIST_DIR}/InstallHeaders.cmake\")")
endfunction()
