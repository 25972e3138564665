// Saving pictures. A format is named by its MIME type: "image/png", "image/jpeg", "image/bmp", "image/gif" or
// "image/tiff".
#pragma once

#include "common/drawing/images.h"

// The encoder with exactly this type.
std::optional<CLSID> FindImageEncoder(std::string_view mimeType);
// Takes capital letters too, and "image/jpg" for JPEG.
std::optional<CLSID> GetEncoderClsid(std::string_view mimeType);

// The bytes of such a file; none on a failure.
CString EncodeImageAs(Gdiplus::Bitmap& image, std::string_view mimeType);

// All of these say false when no file was written; an older file is then still there.
[[nodiscard]] bool SaveImageAs(Gdiplus::Bitmap& image, std::string_view mimeType, std::string_view path);
// Keeps the bottom right part in that size, or the whole picture when both are below 1.
bool CropAndSaveImage(std::string_view source, std::string_view target, std::string_view mimeType,
                      int width = -1, int height = -1);
[[nodiscard]] bool SaveBitmapHandleAs(HBITMAP bitmap, HPALETTE palette, std::string_view path,
                                      const CLSID& encoder, int width = -1, int height = -1);
[[nodiscard]] bool SaveBitmapHandleAsType(HBITMAP bitmap, HPALETTE palette, std::string_view path,
                                          std::string_view mimeType, int width = -1, int height = -1);

// Saves a copy of the picture under a name that the user chooses, in the format that the name tells. True,
// too, when the user cancels.
bool ChooseImageSaveFile(std::string_view source);
bool ChooseImageSaveFile(Gdiplus::Bitmap& image);
