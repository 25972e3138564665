// GDI+ can be used while an object of this class exists. Destroy all pictures before it.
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
