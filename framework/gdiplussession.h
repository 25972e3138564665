// GDI+ runs as long as this lives. Every image must be gone before.
#pragma once

#include <windows.h>
#include <gdiplus.h>

class GdiplusSession
{
public:
    GdiplusSession()
    {
        const Gdiplus::GdiplusStartupInput input;
        Gdiplus::GdiplusStartup(&token, &input, nullptr);
    }
    GdiplusSession(const GdiplusSession&) = delete;
    ~GdiplusSession() { Gdiplus::GdiplusShutdown(token); }

private:
    ULONG_PTR token = 0;
};
