# Makes a program load these system libraries at their first call instead of at its start. At the start, Windows
# would load files with these names from the program's folder. The program must call SetDefaultDllDirectories first.
function(load_late target)
  set(made "")
  set(temporary ${CMAKE_BINARY_DIR}/late/temporary) # dlltool leaves files there
  file(MAKE_DIRECTORY ${temporary})
  foreach(library ${ARGN})
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=lib${library}.a
      OUTPUT_VARIABLE usual OUTPUT_STRIP_TRAILING_WHITESPACE COMMAND_ERROR_IS_FATAL ANY)
    execute_process(COMMAND ${CMAKE_NM} ${usual} OUTPUT_VARIABLE symbols ERROR_QUIET COMMAND_ERROR_IS_FATAL ANY)
    string(REGEX MATCHALL " T [A-Za-z0-9_]+" functions "${symbols}")
    list(TRANSFORM functions REPLACE " T " "  ")
    list(JOIN functions "\n" functions)
    set(base ${CMAKE_BINARY_DIR}/late/${library})
    file(CONFIGURE OUTPUT ${base}.def CONTENT "LIBRARY ${library}.dll\nEXPORTS\n${functions}\n")
    execute_process(COMMAND ${CMAKE_COMMAND} -E env TMPDIR=${temporary} ${CMAKE_DLLTOOL} -d ${base}.def -y ${base}.a
      COMMAND_ERROR_IS_FATAL ANY)
    list(APPEND made ${base}.a)
  endforeach()
  file(REMOVE_RECURSE ${temporary})
  # Without --whole-archive, the linker would resolve the calls with the normal import libraries.
  target_link_options(${target} PRIVATE -Wl,--whole-archive ${made} -Wl,--no-whole-archive)
endfunction()
