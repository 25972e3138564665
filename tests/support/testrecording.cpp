/*
 * Writes the test clip as a recording, damages its sound, and reads numbers and clicks back. The
 * pictures and the sound come from TestClipPicture and TestClipSound, and what is read goes
 * through FrameNumber and ClickTimes, so tests can compare a recording with a film made from it.
 * TestRecording::Write stops at the first step that fails and returns false.
 */
#include "tests/support/testrecording.h"

#include <cmath>

#include "framework/file.h"
#include "recfile/recordingdocument.h"
#include "recfile/recordingfile.h"
#include "recfile/recordinginfo.h"
#include "recfile/recordingreader.h"
#include "recfile/recordingwriter.h"
#include "recfile/stored/segments.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

CaptureParams RecordingParams(const CString& path, int width, int height, float rate)
{
    return {.outputPath = path,
            .frameRate = rate,
            .width = width,
            .height = height,
            .cursorPresent = true,
            .keysPresent = true};
}

bool TestRecording::Write(const CString& path) const
{
    RecordingWriter writer;
    writer.programFolder = MediaFolder();
    if (!player.empty()) {
        // The settings reach the writer through a file next to the recording, before it is opened.
        WriteProfileStrings(path + ".ini", "QDEPlaySettings", player);
        writer.SetBlocks(path + ".ini");
    }
    CaptureParams params = RecordingParams(path, width, height, rate);
    params.cursorPresent = params.keysPresent = cursor;
    if (!writer.Open(params)) return false;
    // The shape -1 stands for a frame without a cursor.
    const CursorState state{.shape = int8_t(cursor ? writer.AddCursorPicture(cursor) : -1)};
    // Rounds the count, because 0.1 s at 29.97 frames per second is 2.997 frames and should give
    // 3.
    for (int frame = 0; frame < std::lround(seconds * rate); ++frame)
        if (!writer.AddFrame(TestClipPicture(firstNumber + frame, width, height).data(), width * 4, state))
            return false;
    if (sampleRate > 0) {
        const std::vector<int16_t> sound = TestClipSound(sampleRate, channels, int(seconds * 1000));
        if (!writer.BeginAudio(sampleRate, channels, codec) ||
            !writer.WriteAudio(sound.data(), sound.size() * 2))
            return false;
    }
    return writer.Close();
}

bool DamageSound(const CString& path)
{
    SoundSegment sound;
    // The file object exists only within this statement, so it is gone before the file is
    // replaced. A recording without sound makes at() throw.
    if (RecordingFile file; file.Open(path) == RecordingError::None)
        sound = ListSoundSegments(file, file.head).at(0);
    const size_t lost = sound.info.dataBytes / 4;
    CString bytes = ReadWholeFile(path).value_or("");
    // Clears the second quarter and keeps the length, so that everything after it stays in its
    // place. With 4000 bytes of sound at position 100, the bytes 1100 to 2099 become 0. Less than
    // 4 bytes of sound leave the file as it is, and the result is false.
    return lost > 0 && ReplaceWholeFile(path, bytes.replace(size_t(sound.position) + lost, lost, lost, '\0'));
}

int FrameNumber(Gdiplus::Bitmap* picture)
{
    BitmapPixels pixels;
    // This format has 4 bytes for each pixel with green in the second, as the other FrameNumber
    // expects.
    if (!picture || !CopyBitmapPixels(*picture, PixelFormat32bppARGB, pixels)) return -1;
    return FrameNumber(reinterpret_cast<const uint32_t*>(pixels.bytes.data()), pixels.width, pixels.height);
}

std::vector<int> RecordedNumbers(const CString& path, const CString& password)
{
    RecordingReader reader;
    reader.Open(path, password);
    std::vector<int> numbers;
    for (int frame = 0; frame < reader.video.frameCount; ++frame)
        numbers.push_back(FrameNumber(reader.DecodeFrame(frame).bitmap.get()));
    return numbers;
}

std::vector<double> RecordedClicks(const CString& path)
{
    RecordingDocument document;
    std::vector<int16_t> samples;
    if (!document.Open(path) || !document.GetMixedAudio(0, GetRecordingDuration(path), samples)) return {};
    // The mix is read with the sample rate and channels of the first stream.
    return ClickTimes(samples, document.Streams().front().sampleRate, document.Streams().front().channels);
}
