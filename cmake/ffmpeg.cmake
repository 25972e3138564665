# The programs call the functions of the FFmpeg libraries directly, but must start without the DLLs. This creates a
# jump for each exported function, through a table that media/engine/libraries.cpp fills when it has loaded them.
function(ffmpeg_calls target)
  set(jumps "") # assembler
  set(calls "") # name and library
  set(libraries "")
  set(count 0)
  set(library 0)
  foreach(name avformat avcodec avutil avfilter avdevice swscale swresample postproc)
    file(GLOB definition ${DEPS_PATTERN}/lib/${name}-*.def)
    get_filename_component(dll ${definition} NAME_WE)
    string(APPEND libraries "    \"${dll}.dll\",\n")
    file(STRINGS ${definition} exports REGEX "^ +[A-Za-z0-9_]+$")
    foreach(export ${exports})
      string(STRIP ${export} export)
      if(NOT export MATCHES "^avpriv_")
        math(EXPR offset "8 * ${count}")
        string(APPEND jumps "    \".globl ${export}\\n${export}: jmp *FFmpegCalls+${offset}(%rip)\\n\"\n")
        string(APPEND calls "    {\"${export}\", ${library}},\n")
        math(EXPR count "${count} + 1")
      endif()
    endforeach()
    math(EXPR library "${library} + 1")
  endforeach()
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/ffmpeg_calls.c @ONLY CONTENT "void* FFmpegCalls[@count@];
__asm__(\".text\\n\"
@jumps@);
const char* const FFmpegLibraryNames[] = {
@libraries@    0};
const struct { const char* name; int library; } FFmpegCallNames[] = {
@calls@    {0, 0}};
")
  target_sources(${target} PRIVATE ${CMAKE_BINARY_DIR}/ffmpeg_calls.c)
endfunction()
