// Gorvath.exe SOURCE TARGET converts a recording to the format of the target's extension, without a window.
// If the recording is damaged, it converts the readable part and returns an error code.
#include "common/system/awake.h"
#include "common/system/process.h"
#include "framework/app.h"
#include "framework/gdiplussession.h"
#include "recorder/capture/writing/filmwriter.h"
#include "recorder/tools/convertrecording.h"

namespace {

class ConverterApp : public CWinApp
{
    bool InitInstance() override
    {
        const GdiplusSession gdiplus;
        const LongJob job(StayAwake::Work);
        const CStringArray paths = ProgramArguments();
        return paths.size() == 2 && ConvertRecording(paths[0], paths[1], [](double) { return true; }) &&
               !ConvertedDamagedSource;
    }
};

} // namespace

int WINAPI WinMain(HINSTANCE, HINSTANCE, char*, int)
{
    return ConverterApp().Run();
}
