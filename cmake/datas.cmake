# The data files of the product. datas/ has the same folders as the product, and so has MADE, which contains the
# files that the build creates. DataPack copies both into the product.
#
# Each NAME.svg is converted to a picture NAME.png of the same size. A make.cmake in datas/ can call the functions
# below. Their FILE or FOLDER is a path in the product, before DataPack renames it.
set(DATA_FILE_KEY "Vestrel:lists+pictures/key-00001" CACHE STRING "Enciphers the data files: 32 ASCII characters")
set_source_files_properties(recfile/data/datacipher.cpp PROPERTIES COMPILE_DEFINITIONS "DATA_FILE_KEY=\"${DATA_FILE_KEY}\"")
set(DATAS ${CMAKE_SOURCE_DIR}/datas)
set(MADE ${CMAKE_BINARY_DIR}/made)
file(MAKE_DIRECTORY ${MADE})
set(wine_run ${CMAKE_SOURCE_DIR}/deps/wine-run)

# made_data(FILE COMMAND ... [DEPENDS ...]) runs a command that writes ${MADE}/FILE.
function(made_data file)
  get_filename_component(folder ${MADE}/${file} DIRECTORY)
  add_custom_command(OUTPUT ${MADE}/${file} COMMAND ${CMAKE_COMMAND} -E make_directory ${folder} ${ARGN} VERBATIM)
  set_property(GLOBAL APPEND PROPERTY made_datas ${MADE}/${file})
endfunction()

# data_by_ffmpeg(FILE ARGUMENT ...) runs the FFmpeg tool with these arguments and FILE as its output.
function(data_by_ffmpeg file)
  made_data(${file} COMMAND ffmpeg -nostdin -v error -y ${ARGN} ${MADE}/${file})
endfunction()

# data_by_program(FOLDER TARGET [ARGUMENTS ...] DEPENDS ...) runs one of our programs. Its first argument is the
# folder, and it can write any number of files there. It only runs again when one of DEPENDS has changed, so list
# the sources that determine its output there. It needs Windows paths: "Z:${DATAS}/...".
function(data_by_program folder target)
  cmake_parse_arguments(PARSE_ARGV 2 arg "" "" "ARGUMENTS;DEPENDS")
  string(MAKE_C_IDENTIFIER "${target}_${folder}" name)
  set(stamp ${CMAKE_BINARY_DIR}/${name}.stamp)
  add_custom_command(OUTPUT ${stamp} COMMENT "Making ${folder}"
    COMMAND ${CMAKE_COMMAND} -E make_directory ${MADE}/${folder}
    COMMAND ${CMAKE_COMMAND} -E env WINEPATH=Z:${DEPS}/bin ${wine_run} $<TARGET_FILE:${target}> Z:${MADE}/${folder} ${arg_ARGUMENTS}
    COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
    DEPENDS ${arg_DEPENDS} VERBATIM)
  set_property(GLOBAL APPEND PROPERTY made_datas ${stamp})
endfunction()

file(GLOB_RECURSE data_sources CONFIGURE_DEPENDS ${SOURCE_PATTERN}/datas/*)
foreach(source ${data_sources})
  file(RELATIVE_PATH name ${DATAS} ${source})
  if(name MATCHES "^(.*)\\.svg$")
    made_data(${CMAKE_MATCH_1}.png COMMAND rsvg-convert -o ${MADE}/${CMAKE_MATCH_1}.png ${source} DEPENDS ${source})
  elseif(name MATCHES "(^|/)make\\.cmake$")
    include(${source})
  endif()
endforeach()

# Doesn't link the library, because otherwise every change would pack all data files again.
add_executable(DataPack datas/datapack.cpp recfile/data/datacipher.cpp)
target_link_libraries(DataPack bcrypt shlwapi -municode)
get_property(made_datas GLOBAL PROPERTY made_datas)
add_custom_command(OUTPUT datas.stamp COMMENT "Packing the data files"
  COMMAND ${wine_run} $<TARGET_FILE:DataPack> Z:${DATAS}/plain.txt Z:${app} Z:${DATAS} Z:${MADE}
  COMMAND ${CMAKE_COMMAND} -E touch datas.stamp
  DEPENDS DataPack ${data_sources} ${made_datas} VERBATIM)
add_custom_target(datas DEPENDS datas.stamp)

# The data files of spare/ aren't part of the product. Tests read them from this folder.
file(GLOB spare_sources CONFIGURE_DEPENDS ${SOURCE_PATTERN}/spare/datas/*)
add_custom_command(OUTPUT sparedatas.stamp COMMENT "Packing the data files of spare/"
  COMMAND ${wine_run} $<TARGET_FILE:DataPack> Z:${DATAS}/plain.txt Z:${CMAKE_BINARY_DIR}/sparedatas Z:${CMAKE_SOURCE_DIR}/spare/datas
  COMMAND ${CMAKE_COMMAND} -E touch sparedatas.stamp
  DEPENDS DataPack ${DATAS}/plain.txt ${spare_sources} VERBATIM)
add_custom_target(sparedatas DEPENDS sparedatas.stamp)
add_dependencies(product datas)
