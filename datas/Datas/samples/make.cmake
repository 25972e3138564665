# The samples in the clip box of the first project.

# Each bar has eight plucked notes. The chords are C, Am, F and G. Variable 0 is the number of the bar, 1 the number of
# the note in the bar, 2 the time since the note began.
set(bar "st(0,mod(floor(t/3),4))*0+st(1,mod(floor(t/0.375),8))*0+st(2,mod(t,0.375))*0")
set(root "if(eq(ld(0),0),0,if(eq(ld(0),1),-3,if(eq(ld(0),2),-7,-5)))")
set(step "if(eq(ld(1),0),0,if(mod(ld(1),2),7,if(eq(ld(1),4),16-eq(ld(0),1),12)))")
set(phase "2*PI*261.63*pow(2,(${root}+${step})/12)*ld(2)")
set(pluck "(sin(${phase})+0.25*sin(2*${phase}))*exp(-7*ld(2))*min(1,ld(2)*200)*min(1,(0.375-ld(2))*50)")
set(bass "sin(2*PI*130.81*pow(2,${root}/12)*mod(t,3))*sin(PI*mod(t,3)/3)")
set(music "aevalsrc='${bar}+0.3*${pluck}+0.14*${bass}':s=44100,aecho=0.8:0.8:375|560:0.35|0.2,pan=stereo|c0=c0|c1=c0")

data_by_ffmpeg(Datas/samples/Music.mp3 -f lavfi -i "${music},afade=t=out:st=21:d=3" -t 24 -b:a 128k)

set(text "font=Liberation Sans:fontcolor=white:x=(w-tw)/2")
data_by_ffmpeg(Datas/samples/Intro.mp4
  -f lavfi -i "gradients=s=1280x720:r=25:c0=0x2b3fa0:c1=0x9b45f5:x0=0:y0=0:x1=1279:y1=719:speed=0.008"
  -f lavfi -i "${music},afade=t=out:st=3.5:d=1.5"
  -vf "drawtext=${text}:text=Welcome:fontsize=140:y=250,drawtext=${text}:text=Let us get started:fontsize=44:y=430+30*exp(-4*t):alpha='min(1,t*1.5)'"
  -t 5 -pix_fmt yuv420p -preset veryfast -crf 20)

set(screen ${CMAKE_BINARY_DIR}/sample-screen.png)
set(drawing ${CMAKE_SOURCE_DIR}/resources/sample-screen.svg)
add_custom_command(OUTPUT ${screen} COMMAND rsvg-convert -o ${screen} ${drawing} DEPENDS ${drawing} VERBATIM)
add_executable(RecordSample ${CMAKE_CURRENT_LIST_DIR}/recordsample.cpp)
target_link_libraries(RecordSample vestrel -municode)
data_by_program(Datas/samples RecordSample ARGUMENTS Z:${screen} DEPENDS ${screen} ${CMAKE_CURRENT_LIST_DIR}/recordsample.cpp)
