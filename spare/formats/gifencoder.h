// Writes an animated GIF that repeats forever. Each picture has its own 256 colours.
#pragma once

#include "common/drawing/images.h"
#include "recfile/writing/partfile.h"

class GifEncoder
{
public:
    bool Open(const CString& path, int width, int height);
    // The picture is scaled to the size of the film, on black, and is shown for `delayMs`.
    bool AddFrame(Gdiplus::Bitmap& picture, int delayMs);
    // Gives the file its final name and replaces an existing one. Without this call, the file is deleted.
    [[nodiscard]] bool Close();

private:
    std::optional<PartFile> file;
    CSize size;
    int64_t lengthMs = 0;
};
