// A device-independent bitmap with any number of colours in one block of memory: header, colour table and
// rows, as in a .bmp file.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/geometry.h"
#include "framework/handles.h"
#include "framework/text.h"

class DibImage
{
public:
    static int ColourCount(int bitCount)
    {
        return bitCount == 1 || bitCount == 4 || bitCount == 8 ? 1 << bitCount : 0;
    }

    // Returns false and stays empty if the table or the rows are too short.
    bool Create(int width, int height, int bitCount, std::span<const RGBQUAD> colors,
                std::span<const uint8_t> rows);
    // Both tell the user about failures. A missing file only returns false.
    bool Load(const CString& path);
    bool Save(const CString& path) const;

    CSize GetSize() const;
    // Returns the colours of the table for displays with 256 colours, or null if there is no table.
    Owner<HPALETTE, ReleaseGdiObject> BuildPalette() const;
    bool Draw(HDC dc, const CRect& rect) const;

private:
    const BITMAPINFOHEADER& Header() const
    {
        return *reinterpret_cast<const BITMAPINFOHEADER*>(block.data());
    }
    size_t RowsOffset() const
    {
        return sizeof(BITMAPINFOHEADER) + ColourCount(Header().biBitCount) * sizeof(RGBQUAD);
    }
    bool KeepIfWhole();

    std::vector<uint8_t> block;
};
