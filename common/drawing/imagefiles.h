// Saves pictures. The format is given by its MIME type: "image/png", "image/jpeg", "image/bmp", "image/gif"
// or "image/tiff".
#pragma once

#include "common/drawing/images.h"

// Loads the picture in its own size. LoadImageFromFile makes huge ones smaller (hugepictures.h).
ImagePtr LoadWholeImage(std::string_view path);

// Finds the encoder for exactly this type.
std::optional<CLSID> FindImageEncoder(std::string_view mimeType);
// Also accepts capital letters, and "image/jpg" for JPEG.
std::optional<CLSID> GetEncoderClsid(std::string_view mimeType);

// Returns the bytes of such a file, or an empty text after a failure. The quality of a JPEG file is a
// percentage; 0 uses that of Windows.
CString EncodeImageAs(Gdiplus::Bitmap& image, std::string_view mimeType, int quality = 0);

// These functions return false if no file was written. An older file is then still there.
[[nodiscard]] bool SaveImageAs(Gdiplus::Bitmap& image, std::string_view mimeType, std::string_view path);
// Keeps the bottom right part of this size, or the whole picture if width and height are both below 1.
bool CropAndSaveImage(std::string_view source, std::string_view target, std::string_view mimeType,
                      int width = -1, int height = -1);
[[nodiscard]] bool SaveBitmapHandleAs(HBITMAP bitmap, HPALETTE palette, std::string_view path,
                                      const CLSID& encoder, int width = -1, int height = -1);
[[nodiscard]] bool SaveBitmapHandleAsType(HBITMAP bitmap, HPALETTE palette, std::string_view path,
                                          std::string_view mimeType, int width = -1, int height = -1);

// Asks the user for a name and saves a copy of the picture in the format that the name's extension gives.
// Returns false only if the chosen file could not be written.
bool ChooseImageSaveFile(std::string_view source);
bool ChooseImageSaveFile(Gdiplus::Bitmap& image);
