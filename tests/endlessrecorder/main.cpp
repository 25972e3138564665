// endlessrecorder PATH CODEC: records the test clip in real time until the process is killed. PATH.count
// contains the number of frames that were written.
#include <tuple>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/gdiplussession.h"
#include "recfile/recordingwriter.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

int main(int, char** arguments)
{
    // With these values frameSamples is 44100 / 25 = 1764, so the 3000 passes of the loop use
    // exactly the 120 seconds of sound. A process that is not killed ends by itself after that.
    constexpr int rate = 25, sampleRate = 44100, seconds = 120, frameSamples = sampleRate / rate;
    const GdiplusSession gdiplus;
    Gdiplus::Bitmap caption(40, 20);
    const CString path = arguments[1];
    const std::vector<int16_t> sound = TestClipSound(sampleRate, 1, seconds * 1000);
    RecordingWriter writer;
    writer.programFolder = MediaFolder();
    writer.tempFolder = GetFolderOfPath(path);
    if (!writer.BeginAudio(sampleRate, 1, atoi(arguments[2])) ||
        !writer.Open(RecordingParams(path, 320, 240, rate)))
        return 1;
    for (int count = 1; count <= seconds * rate; ++count, Sleep(1000 / rate)) {
        // The size is in bytes: 1764 mono samples of 16 bits are 3528 bytes.
        writer.WriteAudio(&sound[(count - 1) * frameSamples], frameSamples * 2);
        const int shape = writer.AddCursorPicture(LoadCursorW(nullptr, count < 5 ? IDC_ARROW : IDC_IBEAM));
        const int keys = count < 5 ? -1 : writer.AddKeyPicture(caption);
        writer.AddFrame(TestClipPicture(count - 1, 320, 240).data(), 320 * 4, {.shape = int8_t(shape)}, keys);
        // The count is stored as a raw int, not as text, and only after AddFrame has returned, so
        // it doesn't run ahead of the frames handed to the writer.
        std::ignore = WriteFileAt(path + ".count", &count, sizeof count);
    }
}
