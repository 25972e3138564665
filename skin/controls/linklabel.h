// A static text that opens a web address or a folder when it is clicked.
#pragma once

#include "framework/controls.h"

class LinkTarget
{
public:
    explicit LinkTarget(const CString& text) : text(text) {}
    virtual ~LinkTarget() = default;
    // Returns false if Windows has no program for it.
    virtual bool Open() const;

    CString text;
    // Set it if the text is a folder. Otherwise, Windows may start a program beside it that has its name.
    bool isFolder = false;
};

class LinkLabel : public CStatic
{
public:
    // Without a target, opens the string resource with the id of the control, or else the control's own text.
    explicit LinkLabel(const CString& target = {});

    // These colours are light enough for the dark background.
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

    COLORREF color = colorUnvisited; // changes while the mouse is over the text
};
