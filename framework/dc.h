// Wraps device contexts. They convert to HDC, so they can be passed to the GDI functions. Use DrawText and
// TextSize for text, because the narrow functions of GDI don't read UTF-8.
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
    // Draws a line of one pixel along the inside of the rectangle's edge.
    void FrameRect(const RECT& rect, COLORREF color) const;
    int DrawText(std::string_view text, const RECT& rect, UINT format) const;
    CSize TextSize(std::string_view text) const;
    // Returns the height of the text when it is wrapped to the width.
    int WrappedHeight(std::string_view text, int width) const;

protected:
    HDC dc = nullptr;
};

// Selects an object into a device context, and selects the old one again at the end.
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

// Draws on a window's client area, or with WholeWindow also on its frame. Null stands for the screen.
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

// Creates a bitmap in memory with a device context to draw on it.
class CMemoryDC : public CDC
{
public:
    CMemoryDC(HDC like, CSize size);
    ~CMemoryDC();

    HBITMAP Bitmap() const { return bitmap; }
    // Returns the finished picture. The device context can't be used afterwards.
    CBitmap TakeBitmap();
    CSize Size() const { return size; }

private:
    CSize size;
    CBitmap bitmap;
    HGDIOBJ old;
};

// Draws on a bitmap, or copies from it. The bitmap still belongs to its owner.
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

// Handles WM_PAINT: draws in memory and shows the whole picture at the end, which avoids flicker. The
// window's own font is selected.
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
