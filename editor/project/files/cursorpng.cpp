#include "editor/project/files/cursorpng.h"

#include "common/drawing/imagefiles.h"
#include "recfile/overlays/recordingoverlays.h"

CString EncodeCursorPng(const OverlayPicture& picture)
{
    const ImagePtr image = ToImage(picture);
    return image ? EncodeImageAs(*image, "image/png") : CString();
}

OverlayPicture DecodeCursorPng(std::string_view bytes)
{
    return ToOverlayPicture(LoadImageFromBytes(std::as_bytes(std::span(bytes))).get());
}
