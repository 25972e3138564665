#include "tests/player/witnessrecording.h"

#include "audio/captureparams.h"
#include "recfile/overlays/dibcanvas.h"
#include "recfile/recordingwriter.h"
#include "tests/support/media.h"
#include "tests/support/witness.h"

bool WriteWitnessRecording(const CString& path, int seconds, const std::vector<ProfileValue>& player)
{
    RecordingWriter writer;
    writer.programFolder = MediaFolder();
    if (!player.empty()) {
        WriteProfileStrings(path + ".ini", "QDEPlaySettings", player);
        writer.SetBlocks(path + ".ini");
    }
    const std::vector<int16_t> sound = WitnessSound(44100, 2, seconds * 1000);
    if (!writer.BeginAudio(44100, 2, Mp3Sound) || !writer.WriteAudio(sound.data(), sound.size() * 2) ||
        !writer.Open({.outputPath = path, .frameRate = 10, .width = 320, .height = 240}))
        return false;
    for (int frame = 0; frame < seconds * 10; ++frame)
        writer.AddFrame(WitnessPicture(frame, 320, 240).data(), 320 * 4);
    return writer.Close();
}

int NumberOnScreen(HWND window, const RECT& place)
{
    CRect rect = place;
    MapWindowPoints(window, nullptr, reinterpret_cast<POINT*>(&rect), 2);
    const DibCanvas canvas(rect.Size());
    BitBlt(canvas, 0, 0, rect.Width(), rect.Height(), CClientDC(nullptr), rect.left, rect.top, SRCCOPY);
    return WitnessNumber(canvas.Pixels().data(), rect.Width(), rect.Height());
}
