# The data files of the product. The tree of datas/ mirrors the product's, and so does that of MADE, into which
# the build makes further ones. DataPack brings both into the product.
#
# Every NAME.svg becomes the picture NAME.png in its own size. Every make.cmake in datas/ may call the functions
# below; their FILE or FOLDER is a path in the product, before DataPack renames it.
set(DATA_FILE_KEY "Vestrel:lists+pictures/key-00001" CACHE STRING "Enciphers the data files: 32 ASCII characters")
set_source_files_properties(recfile/data/datacipher.cpp PROPERTIES COMPILE_DEFINITIONS "DATA_FILE_KEY=\"${DATA_FILE_KEY}\"")
set(DATAS ${CMAKE_SOURCE_DIR}/datas)
set(MADE ${CMAKE_BINARY_DIR}/made)
file(MAKE_DIRECTORY ${MADE})
set(wine_run ${CMAKE_SOURCE_DIR}/deps/wine-run)

# made_data(FILE COMMAND ... [DEPENDS ...]): any command that writes ${MADE}/FILE.
function(made_data file)
  get_filename_component(folder ${MADE}/${file} DIRECTORY)
  add_custom_command(OUTPUT ${MADE}/${file} COMMAND ${CMAKE_COMMAND} -E make_directory ${folder} ${ARGN} VERBATIM)
  set_property(GLOBAL APPEND PROPERTY made_datas ${MADE}/${file})
endfunction()

# data_by_ffmpeg(FILE ARGUMENT ...): the arguments of the FFmpeg tool, all but the output.
function(data_by_ffmpeg file)
  made_data(${file} COMMAND ffmpeg -nostdin -v error -y ${ARGN} ${MADE}/${file})
endfunction()

# data_by_program(FOLDER TARGET [ARGUMENTS ...] DEPENDS ...): a program of ours gets the folder as its first
# argument and writes any number of files there. It runs again when one of DEPENDS changes, not whenever it is
# linked: name the sources that decide on what it writes. Paths are "Z:${DATAS}/..." for it.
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

file(GLOB_RECURSE data_sources CONFIGURE_DEPENDS ${DATAS}/*)
foreach(source ${data_sources})
  file(RELATIVE_PATH name ${DATAS} ${source})
  if(name MATCHES "^(.*)\\.svg$")
    made_data(${CMAKE_MATCH_1}.png COMMAND rsvg-convert -o ${MADE}/${CMAKE_MATCH_1}.png ${source} DEPENDS ${source})
  elseif(name MATCHES "(^|/)make\\.cmake$")
    include(${source})
  endif()
endforeach()

# Of its own few sources, so that a change elsewhere packs nothing anew.
add_executable(DataPack datas/datapack.cpp recfile/data/datacipher.cpp)
target_link_libraries(DataPack bcrypt shlwapi -municode)
get_property(made_datas GLOBAL PROPERTY made_datas)
add_custom_command(OUTPUT datas.stamp COMMENT "Packing the data files"
  COMMAND ${wine_run} $<TARGET_FILE:DataPack> Z:${DATAS}/plain.txt Z:${app} Z:${DATAS} Z:${MADE}
  COMMAND ${CMAKE_COMMAND} -E touch datas.stamp
  DEPENDS DataPack ${data_sources} ${made_datas} VERBATIM)
add_custom_target(datas DEPENDS datas.stamp)
add_dependencies(product datas)
