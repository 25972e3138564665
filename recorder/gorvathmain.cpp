// Gorvath.exe SOURCE TARGET converts a recording to the format of the target's extension, without a window.
// If the recording is damaged, it converts the readable part and returns an error code. It replaces an
// existing film, but no recording of the source's own format.
#include "common/files/paths.h"
#include "common/system/awake.h"
#include "common/system/process.h"
#include "framework/app.h"
#include "framework/gdiplussession.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/longwork.h"

namespace {

// A user may drop two recordings on the program.
bool IsRecordingToKeep(const CStringArray& paths)
{
    return FormatOfPath(paths[0]) == FormatOfPath(paths[1]) && FileExists(paths[1]);
}

class ConverterApp : public CWinApp
{
    bool InitInstance() override
    {
        const GdiplusSession gdiplus;
        const LongJob job(StayAwake::Work);
        const CStringArray paths = ProgramArguments();
        const auto convert = [&](const CString& unfinished, const ProgressCallback& onProgress) {
            return ConvertRecording(paths[0], unfinished, onProgress);
        };
        return paths.size() == 2 && !IsRecordingToKeep(paths) &&
               WriteBeside(paths[1], convert, [](double) { return true; }) && !ConvertedDamagedSource;
    }
};

} // namespace

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    return ConverterApp().Run();
}
