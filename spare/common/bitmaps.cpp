#include "spare/common/bitmaps.h"

#include <algorithm>
#include <cstdint>

#include "common/drawing/bitmap.h"
#include "common/drawing/capture.h"
#include "framework/dc.h"
#include "framework/file.h"
#include "framework/wnd.h"
#include "spare/common/fileaccess.h"

namespace {

// Reads the rows of a bitmap as 32-bit colours. Their upper byte is undefined.
class RowReader
{
public:
    // The compiler makes a loop over whole blocks faster.
    static constexpr size_t Block = 256;

    RowReader(HBITMAP bitmap, CSize size, int rowsAtOnce)
        : bitmap(bitmap), pixels((size_t(size.cx) * rowsAtOnce + Block - 1) / Block * Block)
    {
        info.bmiHeader = {sizeof info.bmiHeader, size.cx, -size.cy, 1, 32, BI_RGB};
    }

    bool Read(HDC screen, int row, int rows)
    {
        return GetDIBits(screen, bitmap, row, rows, pixels.data(), &info, DIB_RGB_COLORS) == rows;
    }
    bool Differs(const RowReader& other) const
    {
        uint32_t difference = 0;
        for (size_t start = 0; start < pixels.size(); start += Block) {
            const uint32_t *const own = &pixels[start], *const others = &other.pixels[start];
            for (size_t i = 0; i < Block; ++i) difference |= own[i] ^ others[i];
        }
        return difference & 0xFFFFFF;
    }

private:
    HBITMAP bitmap;
    std::vector<uint32_t> pixels;
    BITMAPINFO info{};
};

// Copies a part of the bitmap, starting at `row`. Windows draws a monochrome bitmap in the text colours of
// the target.
void Copy(HDC target, CPoint corner, CSize size, HBITMAP bitmap, int row, DWORD operation)
{
    const CBitmapDC source(target, bitmap);
    const COLORREF text = SetTextColor(target, RGB(0, 0, 0)), back = SetBkColor(target, RGB(255, 255, 255));
    BitBlt(target, corner.x, corner.y, size.cx, size.cy, source, 0, row, operation);
    SetTextColor(target, text);
    SetBkColor(target, back);
}

} // namespace

bool BitmapsDiffer(HBITMAP first, HBITMAP second)
{
    const CSize size = BitmapSize(first);
    if (!(size == BitmapSize(second))) return true;
    if (size.cx == 0) return false;
    // Uses as many rows as fit into the processor's cache, so that the pictures are read only once.
    const int rowsAtOnce = std::clamp(16384 / int(size.cx), 1, int(size.cy));
    RowReader firstRows(first, size, rowsAtOnce), secondRows(second, size, rowsAtOnce);
    const CClientDC screen(nullptr);
    for (int row = 0; row < size.cy; row += rowsAtOnce) {
        const int rows = std::min(rowsAtOnce, int(size.cy) - row);
        const bool read = firstRows.Read(screen, row, rows) && secondRows.Read(screen, row, rows);
        if (!read || firstRows.Differs(secondRows)) return true;
    }
    return false;
}

CBitmap CropBitmap(HBITMAP bitmap, const RECT& rect)
{
    const CRect area(std::max(0l, rect.left), std::max(0l, rect.top), rect.right, rect.bottom);
    if (!bitmap || area.IsEmpty()) return {};
    const CClientDC screen(nullptr);
    CMemoryDC part(screen, area.Size());
    part.FillSolidRect(CRect({}, area.Size()), RGB(0, 0, 0));
    const CSize inside = area.Common(CRect({}, BitmapSize(bitmap))).Size();
    BitBlt(part, 0, 0, inside.cx, inside.cy, CBitmapDC(screen, bitmap), area.left, area.top, SRCCOPY);
    return part.TakeBitmap();
}

CBitmap GrabRectBitmap(HBITMAP bitmap, const RECT& rect, bool toClipboard)
{
    if (!toClipboard) return CaptureScreenRect(rect);
    const CRect area = VirtualScreenRect().Common(rect);
    CopyBitmapToClipboard(CropBitmap(bitmap, area));
    return CropBitmap(bitmap, area);
}

bool CaptureScreenToBmpFile(int width, int height, std::string_view path)
{
    return SaveBitmapToBmpFile(CopyDCRectToBitmap(CClientDC(nullptr), CRect(0, 0, width, height)), path);
}

void DrawCursorImage(HDC dc, CPoint corner, const CursorImage& image)
{
    const CSize size = image.Size();
    Copy(dc, corner, size, image.mask, 0, SRCAND);
    if (image.color)
        Copy(dc, corner, size, image.color, 0, SRCINVERT);
    else
        Copy(dc, corner, size, image.mask, size.cy, SRCINVERT);
}

CBitmap IconToBitmap(HICON icon)
{
    const std::optional<CursorImage> image = ReadCursorImage(icon);
    if (!image) return {};
    CMemoryDC memory(CClientDC(nullptr), image->Size());
    memory.FillSolidRect(CRect({}, image->Size()), RGB(255, 255, 255));
    DrawIconEx(memory, 0, 0, icon, image->Size().cx, image->Size().cy, 0, nullptr, DI_NORMAL);
    return memory.TakeBitmap();
}

CBitmap IconMaskToBitmap(HICON icon)
{
    const std::optional<CursorImage> image = ReadCursorImage(icon);
    if (!image) return {};
    CMemoryDC memory(CClientDC(nullptr), image->Size());
    Copy(memory, {}, image->Size(), image->mask, 0, SRCCOPY);
    return memory.TakeBitmap();
}

size_t GetDibImageSize(HBITMAP bitmap)
{
    const CSize size = BitmapSize(bitmap);
    return (size_t(size.cx) * DisplayDibDepth() + 31) / 32 * 4 * size.cy;
}

CString IconToBmpBytes(HICON icon)
{
    return BitmapToBmp(IconToBitmap(icon));
}

bool SaveBitmapToBmpFile(HBITMAP bitmap, std::string_view path, int bitsPerPixel)
{
    const CString file = BitmapToBmp(bitmap, bitsPerPixel);
    return !file.empty() && ReplaceWholeFile(path, file);
}

bool AppendBitmapAsBmp(HBITMAP bitmap, std::string_view path)
{
    const CString file = BitmapToBmp(bitmap);
    return !file.empty() && AppendBufferToFile(path, file.data(), file.size());
}

bool AppendBitmapRecord(std::string_view path, HBITMAP bitmap)
{
    const CString file = BitmapToBmp(bitmap);
    const uint32_t length = uint32_t(sizeof length + file.size());
    const CString record = CString(reinterpret_cast<const char*>(&length), sizeof length) + file;
    return !file.empty() && AppendBufferToFile(path, record.data(), record.size());
}
