// Saves pictures. The format is given by its MIME type: "image/png", "image/jpeg", "image/bmp", "image/gif"
// or "image/tiff".
#pragma once

#include "common/drawing/images.h"

// Finds the encoder for exactly this type.
std::optional<CLSID> FindImageEncoder(std::string_view mimeType);
// Also accepts capital letters, and "image/jpg" for JPEG.
std::optional<CLSID> GetEncoderClsid(std::string_view mimeType);

// Returns the bytes of such a file, or an empty text after a failure. The quality of a JPEG file is a
// percentage; 0 uses that of Windows.
CString EncodeImageAs(Gdiplus::Bitmap& image, std::string_view mimeType, int quality = 0);

// These functions return false if no file was written. An older file is then still there.
[[nodiscard]] bool SaveImageAs(Gdiplus::Bitmap& image, std::string_view mimeType, std::string_view path);
[[nodiscard]] bool SaveImageAs(Gdiplus::Bitmap& image, const CLSID& encoder, std::string_view path);

// Asks the user for a name and saves the picture in the format that the name's extension gives. Returns false
// only if the chosen file could not be written.
bool ChooseImageSaveFile(Gdiplus::Bitmap& image);

// Only tests and unused code call this.

// Loads the picture in its own size. LoadImageFromFile makes huge ones smaller (hugepictures.h).
ImagePtr LoadWholeImage(std::string_view path);
