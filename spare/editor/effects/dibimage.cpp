/*
 * Keeps a bitmap as one block that is either empty or complete, and loads, saves and draws it.
 * Create and Load fill the block and then let KeepIfWhole check and trim it. The other methods
 * rely on this: once they know that the block isn't empty, they take sizes and offsets from its
 * header. The file header exists only on disk, so Load removes it and Save writes a new one.
 */
#include "spare/editor/effects/dibimage.h"

#include "common/files/fileaccess.h"
#include "framework/app.h"
#include "framework/file.h"

namespace {

void Append(std::vector<uint8_t>& bytes, const void* data, size_t count)
{
    bytes.insert(bytes.end(), static_cast<const uint8_t*>(data), static_cast<const uint8_t*>(data) + count);
}

} // namespace

bool DibImage::Create(int width, int height, int bitCount, std::span<const RGBQUAD> colors,
                      std::span<const uint8_t> rows)
{
    block.clear();
    const DWORD count = ColourCount(bitCount);
    // Surplus colours are ignored, and surplus bytes in the rows are cut off by KeepIfWhole.
    if (colors.size() < count) return false;
    const BITMAPINFOHEADER header{sizeof header, width, height, 1, WORD(bitCount), BI_RGB, 0, 0, 0,
                                  count,         count};
    Append(block, &header, sizeof header);
    Append(block, colors.data(), count * sizeof(RGBQUAD));
    Append(block, rows.data(), rows.size());
    return KeepIfWhole();
}

bool DibImage::Load(const CString& path)
{
    if (!OpenFileForRead(path)) return false;
    block = LoadFileToBuffer(path);
    const bool marked = block.size() > sizeof(BITMAPFILEHEADER) && block[0] == 'B' && block[1] == 'M';
    // Without the marker the whole block is erased, so KeepIfWhole fails and the user gets the
    // same message as for a truncated file.
    block.erase(block.begin(), marked ? block.begin() + sizeof(BITMAPFILEHEADER) : block.end());
    if (KeepIfWhole()) return true;
    AfxMessageBox("Read error");
    return false;
}

bool DibImage::Save(const CString& path) const
{
    if (block.empty()) return false;
    // The number is stored with its low byte first, which gives the letters B and M that Load
    // looks for.
    const BITMAPFILEHEADER header{0x4D42, DWORD(sizeof header + block.size()), 0, 0,
                                  DWORD(sizeof header + RowsOffset())};
    std::vector<uint8_t> file;
    Append(file, &header, sizeof header);
    Append(file, block.data(), block.size());
    if (ReplaceWholeFile(path, {reinterpret_cast<const char*>(file.data()), file.size()})) return true;
    AfxMessageBox("write error");
    return false;
}

CSize DibImage::GetSize() const
{
    // A negative height marks a bitmap whose top row comes first, so the sign isn't part of the
    // size.
    return block.empty() ? CSize() : CSize(Header().biWidth, std::abs(Header().biHeight));
}

Owner<HPALETTE, ReleaseGdiObject> DibImage::BuildPalette() const
{
    const int count = block.empty() ? 0 : ColourCount(Header().biBitCount);
    if (count == 0) return {};
    const auto* const table = reinterpret_cast<const RGBQUAD*>(&block[sizeof(BITMAPINFOHEADER)]);
    struct // like LOGPALETTE, which has only one entry
    {
        WORD version, count;
        PALETTEENTRY entries[256];
    } palette{0x300, WORD(count), {}};
    // The channels are copied by name, because RGBQUAD starts with blue and PALETTEENTRY with red.
    for (int i = 0; i < count; ++i)
        palette.entries[i] = {table[i].rgbRed, table[i].rgbGreen, table[i].rgbBlue, 0};
    return Owner<HPALETTE, ReleaseGdiObject>(CreatePalette(reinterpret_cast<const LOGPALETTE*>(&palette)));
}

bool DibImage::Draw(HDC dc, const CRect& rect) const
{
    if (block.empty()) return false;
    const auto palette = BuildPalette();
    const HPALETTE before = palette ? SelectPalette(dc, palette, TRUE) : nullptr;
    SetStretchBltMode(dc, COLORONCOLOR);
    const int lines = StretchDIBits(
        dc, rect.left, rect.top, rect.Width(), rect.Height(), 0, 0, GetSize().cx, GetSize().cy,
        &block[RowsOffset()], reinterpret_cast<const BITMAPINFO*>(block.data()), DIB_RGB_COLORS, SRCCOPY);
    // The old palette must return before ours is released at the end of the function, since a
    // palette shouldn't be deleted while it is selected.
    if (before) SelectPalette(dc, before, TRUE);
    return lines != 0;
}

// Truncates the block to the size that its header states, or empties it if it is too short.
bool DibImage::KeepIfWhole()
{
    // Stays 0 if the header is too short or unsupported, which empties the block below.
    uint64_t length = 0;
    if (block.size() > sizeof(BITMAPINFOHEADER)) {
        const BITMAPINFOHEADER& header = Header();
        const int depth = header.biBitCount;
        // Rows are padded to 4 bytes: 3 pixels with 24 bits take 72 bits, which become 12 bytes.
        // The calculation uses 64 bits so that large sizes in a header don't overflow. For a
        // negative width the result is meaningless, but the condition below then discards it.
        const uint64_t stride = (uint64_t(header.biWidth) * depth + 31) / 32 * 4;
        if (header.biSize == sizeof header && header.biCompression == BI_RGB && header.biWidth > 0 &&
            header.biHeight != 0 && (ColourCount(depth) || depth == 16 || depth == 24 || depth == 32))
            length = RowsOffset() + stride * std::abs(int64_t(header.biHeight));
    }
    block.resize(length <= block.size() ? length : 0);
    return !block.empty();
}
