// A static text that opens an address or a folder when it is clicked.
#pragma once

#include "framework/controls.h"

class LinkTarget
{
public:
    explicit LinkTarget(const CString& text) : text(text) {}
    virtual ~LinkTarget() = default;
    // False when Windows has no program for it.
    virtual bool Open() const;

    CString text;
};

class LinkLabel : public CStatic
{
public:
    // Without a target it opens the program's text with the control's id, or else its own.
    explicit LinkLabel(const CString& target = {});

    // Light enough for the dark skin.
    static constexpr COLORREF colorUnvisited = RGB(130, 190, 255), colorVisited = RGB(214, 160, 230),
                              colorHover = RGB(255, 130, 120);

    LinkTarget link;

private:
    LRESULT OnNcHitTest(WPARAM, LPARAM);
    LRESULT OnCtlColor(WPARAM dc, LPARAM);
    LRESULT OnSetCursor(WPARAM, LPARAM);
    void OnLButtonDown();
    void OnTimer();
    void SetColor(COLORREF newColor);

    COLORREF color = colorUnvisited; // any other while the mouse is over it
};
