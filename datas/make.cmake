# Before each export or recording, this sample is converted to find out the format of the output.
foreach(sample sample.mp4 Recorder/sample.mp4)
  data_by_ffmpeg(${sample} -f lavfi -i smptebars=s=640x480:r=25:d=3 -f lavfi -i sine=r=44100:d=3
    -ac 2 -b:a 32k -pix_fmt yuv420p -preset veryfast)
endforeach()
