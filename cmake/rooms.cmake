# Every folder of the program is one library made of all the sources in it.
#   vexora_room(document LINKS raster foundation)
function(vexora_room name)
    cmake_parse_arguments(ROOM "" "" "LINKS;PACKAGES" ${ARGN})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS "${CMAKE_CURRENT_SOURCE_DIR}/*.cpp")
    list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
    if(sources)
        add_library(vexora_${name} STATIC ${sources})
        set(scope PUBLIC)
    else()
        add_library(vexora_${name} INTERFACE)
        set(scope INTERFACE)
    endif()
    target_include_directories(vexora_${name} ${scope} ${PROJECT_SOURCE_DIR})
    foreach(other IN LISTS ROOM_LINKS)
        target_link_libraries(vexora_${name} ${scope} vexora_${other})
    endforeach()
    target_link_libraries(vexora_${name} ${scope} ${ROOM_PACKAGES})
endfunction()

# Refuses an include that goes from a lower folder to a higher one.
add_custom_target(check_rooms ALL
    COMMAND ${CMAKE_COMMAND} -DROOT=${PROJECT_SOURCE_DIR} -P ${PROJECT_SOURCE_DIR}/cmake/check_rooms.cmake
    COMMENT "Checking which folder includes which" VERBATIM)
