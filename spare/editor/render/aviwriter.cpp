// Writes an AVI file without sound. The duration of a frame is a whole number of milliseconds.
#include "spare/editor/render/otherexports.h"

#include "editor/effects/pixels/bitmaps.h"
#include "spare/formats/avi.h"

namespace {

class AviFilmWriter : public ExportWriter
{
public:
    explicit AviFilmWriter(const ExportSettings& settings) : path(settings.outputPath)
    {
        const int frameMs = std::max(int(1000 / settings.frameRate), 1);
        size = {settings.width & ~3, settings.height & ~3}; // Microsoft Video 1 needs multiples of 4.
        clock = {1000, frameMs};
        avi.options = settings.options.empty() ? CStringArray{"-c:v", "msvideo1", "-keyint_min", "15"}
                                               : settings.options;
        if (!avi.Open(path, frameMs)) FailToWrite(path);
    }

    void AddFrame(const SharedPicture& frame) override
    {
        const ImagePtr bitmap = ToBitmap(*frame->Pixels());
        if (!bitmap || !avi.AddFrame(*bitmap)) FailToWrite(path);
    }

    void Finish() override
    {
        beforeKeep();
        if (!avi.Close()) FailToWrite(path);
    }

private:
    const CString path;
    AviWriter avi;
};

} // namespace

std::unique_ptr<ExportWriter> OpenAviWriter(const ExportSettings& settings)
{
    return std::make_unique<AviFilmWriter>(settings);
}
