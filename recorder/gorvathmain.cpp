// Gorvath.exe SOURCE TARGET converts a recording to the format of the target's extension, without a window.
// If the recording is damaged, it converts the readable part and returns an error code.
#include "common/system/awake.h"
#include "common/system/process.h"
#include "framework/app.h"
#include "framework/gdiplussession.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/longwork.h"

namespace {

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
        return paths.size() == 2 && WriteBeside(paths[1], convert, [](double) { return true; }) &&
               !ConvertedDamagedSource;
    }
};

} // namespace

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    return ConverterApp().Run();
}
