/*
 * Creates the two sample films by running FFmpeg on generated pictures and tones, and describes a
 * media file in one line. The description is built from the key=value lines of a probe, in the
 * order in which they arrive.
 */
#include "tests/media/films.h"

#include <gtest/gtest.h>

#include <sstream>

#include "media/engine/libraries.h"
#include "tests/support/media.h"

Films::Films()
{
    EXPECT_EQ(0, InitFFmpegLibraries(MediaFolder()));
    EXPECT_EQ(
        0, RunFFmpeg(
               "-f lavfi -i testsrc2=s=320x240:r=25 -f lavfi -i sine=r=44100 -t 2 -ac 2 -pix_fmt yuv420p " +
               film));
    EXPECT_EQ(
        0,
        RunFFmpeg(
            "-f lavfi -i testsrc2=s=160x120:r=10 -f lavfi -i sine=r=22050 -t 1 -ac 1 -c:v mjpeg -c:a mp3 " +
            clip));
}

CString Describe(const CString& path)
{
    std::istringstream lines(
        Probe(path, "stream=codec_name,width,height,sample_rate,channels,nb_read_frames", "-count_frames"));
    // The variable pictures is filled by a width and cleared by the next codec name. The number of
    // frames is therefore added for a picture stream and dropped for sound.
    CString text, pictures;
    for (CString line; std::getline(lines, line);) {
        const size_t equals = line.find('=');
        const CString key = line.substr(0, equals), value = line.substr(equals + 1);
        if (key == "codec_name") {
            text += (text.empty() ? "" : ", ") + value;
            pictures.clear();
        } else if (key == "nb_read_frames") {
            if (!pictures.empty()) text += " " + value;
        } else if (key == "height") {
            text += "x" + value;
        } else {
            text += " " + value;
            if (key == "width") pictures = value;
        }
    }
    return text;
}
