# One static library from all sources below a folder of libraries/. The libraries that
# follow are the storeys below it, or what it calls of others. FOLDER names a folder
# that is called otherwise than the library.
function(kx_storey name)
    cmake_parse_arguments(PARSE_ARGV 1 storey "" FOLDER "")
    if(NOT storey_FOLDER)
        set(storey_FOLDER ${name})
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${storey_FOLDER}/*.cpp)
    add_library(${name} STATIC ${sources})
    target_link_libraries(${name} PUBLIC ${storey_UNPARSED_ARGUMENTS})
endfunction()

# One program from the sources below a folder, linked with the storey it exercises.
function(kx_program program folder storey)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp ${folder}/*.c)
    add_executable(${program} ${sources})
    target_link_libraries(${program} PRIVATE ${storey} ${ARGN})
endfunction()
