// Writes a GIF film that plays for ever. Each picture has 256 colours of its own.
#pragma once

#include "common/drawing/images.h"
#include "recfile/writing/partfile.h"

class GifEncoder
{
public:
    bool Open(const CString& path, int width, int height);
    // On black, in the film's size. It is shown for so long.
    bool AddFrame(Gdiplus::Bitmap& picture, int delayMs);
    // The file takes its name now, over an older one. Without this call, nothing is left of it.
    bool Close();

private:
    std::optional<PartFile> file;
    CSize size;
    int64_t lengthMs = 0;
};
