// What tells the two programs' looks apart: colours, sizes in unscaled pixels, texts and the ids of their
// resources. The editor and the recorder fill one in each; the kit has no colours and no ids of its own.
#pragma once

#include "framework/geometry.h"
#include "framework/text.h"

namespace Gdiplus {
class Image;
}

// A vertical gradient.
struct Gradient
{
    COLORREF top = 0, bottom = 0;
};

struct SkinLook
{
    COLORREF dialogColor = RGB(180, 180, 180);
    COLORREF panelColor = RGB(180, 180, 180); // task-pane pages and property dialogs
    COLORREF staticTextColor = RGB(255, 255, 255);
    COLORREF borderColor = RGB(250, 250, 250);

    // The caption band of skinned dialogs and the band behind their buttons.
    int captionHeight = 33;
    CRect titleRect{30, 1, 241, 33};
    COLORREF titleColor = RGB(255, 255, 255);
    Gradient caption{RGB(122, 122, 122), RGB(20, 20, 20)};
    COLORREF bottomBandColor = RGB(140, 140, 140);
    bool bandLines = false; // a light line between the bands and the dialog
    COLORREF bandLineColor = RGB(240, 240, 240);

    // The face of a FlatButton at rest, and while it is hovered, focused, pressed or checked.
    Gradient button{RGB(160, 160, 160), RGB(100, 100, 100)};
    Gradient activeButton{RGB(160, 160, 160), RGB(100, 100, 100)};
    COLORREF buttonTextColor = RGB(220, 220, 220);
    COLORREF progressColor = RGB(0, 128, 0);

    Gdiplus::Image* captionImage = nullptr; // belongs to the application object
    CString productName;

    // Message box: its template, its controls and the texts of its buttons.
    struct
    {
        int templateId = 0, firstButton = 0, secondButton = 0, noTips = 0;
        CString ok, cancel, yes, no;
    } messageBox;

    // Progress window.
    struct
    {
        int templateId = 0, bar = 0, message = 0, percent = 0, cancel = 0;
        CString cancelQuestion;
    } progress;

    int tooltipTemplate = 0;

    // Lists, tree-lists and their scroll bars.
    struct
    {
        Gradient header{RGB(122, 122, 122), RGB(84, 84, 84)};
        COLORREF headerTextColor = RGB(255, 255, 255);
        Gradient treeBackground{RGB(244, 244, 244), RGB(226, 226, 226)};
        COLORREF gridColor = RGB(226, 226, 226);
        COLORREF selectionColor = RGB(255, 120, 220);
        COLORREF idleSelectionColor = RGB(228, 204, 222); // another window has the focus
        int rowHeight = 16;                               // 0: what the font needs
        COLORREF trackColor = RGB(235, 235, 235), thumbColor = RGB(160, 160, 160);
    } list;
};
