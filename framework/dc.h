// Device contexts. They convert to HDC, so the plain drawing functions take them; text goes through DrawText
// and TextSize, since the narrow functions of GDI do not read UTF-8.
#pragma once

#include "framework/geometry.h"
#include "framework/handles.h"
#include "framework/text.h"

class CWnd;

class CDC
{
public:
    explicit CDC(HDC dc) : dc(dc) {}
    CDC(const CDC&) = delete;
    CDC& operator=(const CDC&) = delete;

    operator HDC() const { return dc; }

    void FillSolidRect(const RECT& rect, COLORREF color) const;
    // A one-pixel line inside the rectangle's edge.
    void FrameRect(const RECT& rect, COLORREF color) const;
    int DrawText(std::string_view text, const RECT& rect, UINT format) const;
    CSize TextSize(std::string_view text) const;
    // The height that the text needs when it is wrapped to the width.
    int WrappedHeight(std::string_view text, int width) const;

protected:
    HDC dc = nullptr;
};

// Puts an object into a device context and the old one back.
class SelectGuard
{
public:
    SelectGuard(HDC dc, HGDIOBJ object) : dc(dc), old(SelectObject(dc, object)) {}
    SelectGuard(const SelectGuard&) = delete;
    ~SelectGuard() { SelectObject(dc, old); }

private:
    HDC dc;
    HGDIOBJ old;
};

// The client area, or with WholeWindow the frame too; null is the screen.
class CClientDC : public CDC
{
public:
    enum Area
    {
        ClientArea,
        WholeWindow
    };
    explicit CClientDC(HWND window, Area area = ClientArea)
        : CDC(area == ClientArea ? GetDC(window) : GetWindowDC(window)), window(window)
    {
    }
    ~CClientDC() { ReleaseDC(window, dc); }

private:
    HWND window;
};

// A bitmap in memory with a device context on it.
class CMemoryDC : public CDC
{
public:
    CMemoryDC(HDC like, CSize size);
    ~CMemoryDC();

    HBITMAP Bitmap() const { return bitmap; }
    // The finished picture; the device context is of no use afterwards.
    CBitmap TakeBitmap();
    CSize Size() const { return size; }

private:
    CSize size;
    CBitmap bitmap;
    HGDIOBJ old;
};

// Draws on a bitmap, or from it; the bitmap stays its owner's.
class CBitmapDC : public CDC
{
public:
    CBitmapDC(HDC like, HBITMAP bitmap) : CDC(CreateCompatibleDC(like)), old(SelectObject(dc, bitmap)) {}
    ~CBitmapDC()
    {
        SelectObject(dc, old);
        DeleteDC(dc);
    }

private:
    HGDIOBJ old;
};

// WM_PAINT: draws into memory and shows the whole picture at the end, so that nothing flickers.
// The window's own font is selected.
class CPaintDC : public CDC
{
public:
    explicit CPaintDC(CWnd& window);
    ~CPaintDC();

    const PAINTSTRUCT& Paint() const { return paint; }

private:
    HWND window;
    PAINTSTRUCT paint;
    HDC screen;
    CRect area;
    CMemoryDC memory;
    HGDIOBJ oldFont = nullptr;
};
