// Writes a Flash movie that consists of JPEG pictures.
#include <cmath>
#include <utility>

#include "common/drawing/imagefiles.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/render/export/exportwriter.h"
#include "formats/swfexporter.h"

namespace {

class SwfWriter : public ExportWriter
{
public:
    explicit SwfWriter(const ExportSettings& settings) : path(settings.outputPath)
    {
        size = {settings.width, settings.height};
        // Rounds to the nearest whole rate with halves going down, so 12.5 gives 12, and keeps the
        // result between 1 and 255. A rate of 0 gives 1.
        clock = {std::clamp(int(std::ceil(settings.frameRate - 0.5)), 1, 255), 1}; // 30 for 29.97
        if (!movie.Open(path, size.cx, size.cy, 0, int(clock.frames))) FailToWrite(path);
    }

    void AddFrame(const SharedPicture& frame) override
    {
        // Compares addresses, not pixels: a frame that repeats the same picture object adds the
        // stored JPEG again without encoding it. `last` keeps that picture alive, so a new one
        // can't appear at its address.
        if (std::exchange(last, frame) != frame) {
            const ImagePtr bitmap = ToBitmap(*frame->Pixels());
            jpeg = bitmap ? EncodeImageAs(*bitmap, "image/jpeg") : CString();
        }
        if (!movie.AddJpegFrame(jpeg, size.cx, size.cy)) FailToWrite(path);
    }

    void Finish() override
    {
        beforeKeep();
        if (!movie.Close()) FailToWrite(path);
    }

private:
    const CString path;
    SwfExporter movie;
    SharedPicture last;
    CString jpeg; // the last picture
};

} // namespace

std::unique_ptr<ExportWriter> OpenSwfWriter(const ExportSettings& settings)
{
    return std::make_unique<SwfWriter>(settings);
}
