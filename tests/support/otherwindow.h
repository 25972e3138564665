// A window of another program, as on a user's screen. The program ends with this object.
#pragma once

#include "framework/geometry.h"
#include "framework/handles.h"

class OtherWindow
{
public:
    explicit OtherWindow(const CRect& place);
    OtherWindow(const OtherWindow&) = delete;
    ~OtherWindow();

    // Returns when it has the keyboard and is above all others.
    void Activate() const;
    void Move(const CRect& place) const;
    operator HWND() const { return window; }

private:
    CHandle process;
    HWND window = nullptr;
};
