# Creates the complete product in build/app. It also runs when it is copied to a Windows computer.
set(app ${CMAKE_BINARY_DIR}/app)
set(strip x86_64-w64-mingw32-strip)
file(GLOB libraries ${DEPS_PATTERN}/bin/*.dll ${DEPS_PATTERN}/bin/*.exe)
file(GLOB licences ${DEPS_PATTERN}/licences/*)
# The media libraries need the compiler's thread library in their folder.
execute_process(COMMAND ${CMAKE_C_COMPILER} -print-file-name=libwinpthread-1.dll OUTPUT_VARIABLE threads OUTPUT_STRIP_TRAILING_WHITESPACE)
list(APPEND libraries ${threads})
set(load_whole python3 ${CMAKE_SOURCE_DIR}/cmake/loadwhole.py)
foreach(library ${libraries})
  get_filename_component(name ${library} NAME)
  list(APPEND copies ${app}/${name} ${app}/Recorder/${name})
endforeach()
# deps/symbolize looks for the debug information of Vestrel.exe in a file with the same name outside of this folder.
set_target_properties(VestrelStd PROPERTIES OUTPUT_NAME Vestrel)
add_custom_command(OUTPUT ${app}/VtrlPro.exe ${app}/Recorder/Vestrel.exe
  COMMAND ${CMAKE_COMMAND} -E make_directory ${app}/Recorder ${app}/licences
  COMMAND ${CMAKE_COMMAND} -E copy ${libraries} ${app}
  COMMAND ${CMAKE_COMMAND} -E copy ${libraries} ${app}/Recorder
  COMMAND ${CMAKE_COMMAND} -E copy_if_different ${licences} ${app}/licences
  COMMAND ${CMAKE_COMMAND} -E copy_if_different /usr/share/doc/mingw-w64-x86-64-dev/copyright ${app}/licences/mingw-w64.txt
  COMMAND ${CMAKE_COMMAND} -E copy_if_different /usr/share/doc/breeze-icon-theme/copyright ${app}/licences/breeze-icons.txt
  COMMAND ${CMAKE_COMMAND} -E copy_if_different ${CMAKE_SOURCE_DIR}/LICENSE ${app}/LICENSE.txt
  COMMAND ${CMAKE_SOURCE_DIR}/cmake/packsource.sh ${app}/source.zip
  COMMAND ${strip} -o ${app}/VtrlPro.exe $<TARGET_FILE:VtrlPro>
  COMMAND ${strip} -o ${app}/Recorder/Vestrel.exe $<TARGET_FILE:VestrelStd>
  COMMAND ${load_whole} ${copies} ${app}/VtrlPro.exe ${app}/Recorder/Vestrel.exe
  DEPENDS VtrlPro VestrelStd ${CMAKE_SOURCE_DIR}/cmake/loadwhole.py VERBATIM)
foreach(place Player/WqzPlayer Player/Previewer Gorvath)
  get_filename_component(program ${place} NAME)
  set(file ${app}/Recorder/${place}.exe)
  add_custom_command(OUTPUT ${file} COMMAND ${CMAKE_COMMAND} -E make_directory ${app}/Recorder/Player
    COMMAND ${strip} -o ${file} $<TARGET_FILE:${program}>
    COMMAND ${load_whole} ${file} DEPENDS ${program} ${CMAKE_SOURCE_DIR}/cmake/loadwhole.py VERBATIM)
  list(APPEND small_programs ${file})
endforeach()
add_custom_target(product ALL DEPENDS ${small_programs} ${app}/VtrlPro.exe ${app}/Recorder/Vestrel.exe)
