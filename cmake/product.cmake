# The finished product, complete in build/app: copied to a Windows machine, it runs there.
set(app ${CMAKE_BINARY_DIR}/app)
set(strip x86_64-w64-mingw32-strip)
file(GLOB libraries ${DEPS}/bin/*.dll ${DEPS}/bin/*.exe)
file(GLOB licences ${DEPS}/licences/*)
add_custom_command(OUTPUT ${app}/VtrlPro.exe ${app}/Recorder/Vestrel.exe
  COMMAND ${CMAKE_COMMAND} -E make_directory ${app}/Recorder ${app}/licences
  COMMAND ${CMAKE_COMMAND} -E copy_if_different ${libraries} ${app}
  COMMAND ${CMAKE_COMMAND} -E copy_if_different ${libraries} ${app}/Recorder
  COMMAND ${CMAKE_COMMAND} -E copy_if_different ${licences} ${app}/licences
  COMMAND ${strip} -o ${app}/VtrlPro.exe $<TARGET_FILE:VtrlPro>
  COMMAND ${strip} -o ${app}/Recorder/Vestrel.exe $<TARGET_FILE:VestrelStd>
  DEPENDS VtrlPro VestrelStd VERBATIM)
add_custom_target(product ALL DEPENDS ${app}/VtrlPro.exe ${app}/Recorder/Vestrel.exe)
