// Further functions that draw, rotate, compare and save pictures.
#pragma once

#include "common/drawing/images.h"

// Draws a cursor from its mask and its colours. A cursor without colours has everything in the mask.
void DrawBitmapColorKeyed(HDC dc, float x, float y, const CursorImage& cursor);

// Rotates the picture clockwise without changing its size. Areas that it no longer covers become black.
void RotateImage(Gdiplus::Bitmap& image, float centerX, float centerY, float degrees);
// Enlarges the picture so that it still fits after the rotation. The corners are transparent.
ImagePtr RotateImageToFit(ImagePtr image, float degrees);

// Returns 0 if the pixels are EQUAL, otherwise the result of memcmp. Compares the first width x height x 3
// bytes in memory, so that a buffer of zeros finds black pictures.
int ImageEqualsBuffer(Gdiplus::Bitmap& bitmap, std::span<const std::byte> buffer);

// These functions return false if no file was written. An older file is then still there. They keep the
// bottom right part of this size, or the whole picture if width and height are both below 1.
bool CropAndSaveImage(std::string_view source, std::string_view target, std::string_view mimeType,
                      int width = -1, int height = -1);
[[nodiscard]] bool SaveBitmapHandleAs(HBITMAP bitmap, HPALETTE palette, std::string_view path,
                                      const CLSID& encoder, int width = -1, int height = -1);
[[nodiscard]] bool SaveBitmapHandleAsType(HBITMAP bitmap, HPALETTE palette, std::string_view path,
                                          std::string_view mimeType, int width = -1, int height = -1);
// Asks the user for a name and saves a copy of the picture in the format that the name's extension gives.
// Returns false only if the chosen file could not be written.
bool ChooseImageSaveFile(std::string_view source);
