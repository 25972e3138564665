/*
 * Converts cursor pictures to PNG bytes and back with the common image functions, and returns no
 * bytes without an image.
 */
#include "editor/project/files/cursorpng.h"

#include "common/drawing/imagefiles.h"
#include "recfile/overlays/recordingoverlays.h"

CString EncodeCursorPng(const PixelPicture& picture)
{
    const ImagePtr image = ToImage(picture);
    return image ? EncodeImageAs(*image, "image/png") : CString();
}

PixelPicture DecodeCursorPng(std::string_view bytes, int64_t& pixelsLeft)
{
    return DecodePicture(bytes, pixelsLeft);
}
