// Describes how the looks of the two programs differ: colours, sizes in pixels at 100% scaling, texts and
// resource ids. The editor and the recorder each fill one in. The default colours apply to both.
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
    COLORREF dialogColor = RGB(72, 72, 72);
    COLORREF panelColor = RGB(62, 62, 62); // pages of the task pane, and property dialogs
    COLORREF staticTextColor = RGB(240, 240, 240);
    COLORREF disabledTextColor = RGB(150, 150, 150);
    COLORREF fieldColor = RGB(50, 50, 50); // edit boxes, list boxes and combo boxes
    COLORREF borderColor = RGB(128, 128, 128);
    COLORREF accentColor = RGB(118, 186, 222); // keyboard focus, selection, and lines beside headings

    // The caption of skinned dialogs, and the area behind their buttons.
    int captionHeight = 34;
    COLORREF titleColor = RGB(255, 255, 255);
    Gradient caption{RGB(104, 104, 104), RGB(66, 66, 66)};
    COLORREF bottomBandColor = RGB(58, 58, 58);
    COLORREF bandLineColor = RGB(48, 48, 48); // between these areas and the rest of the dialog

    // The surfaces of a normal, hovered, pressed and checked button.
    Gradient button{RGB(120, 120, 120), RGB(96, 96, 96)};
    Gradient activeButton{RGB(136, 136, 136), RGB(110, 110, 110)};
    Gradient pressedButton{RGB(78, 78, 78), RGB(90, 90, 90)};
    Gradient checkedButton{RGB(62, 122, 156), RGB(48, 100, 130)};
    COLORREF buttonEdgeColor = RGB(46, 46, 46);
    COLORREF buttonTextColor = RGB(245, 245, 245);

    Gradient progress{RGB(118, 186, 222), RGB(62, 122, 156)};

    Gdiplus::Image* captionImage = nullptr; // belongs to the application object
    CString productName;

    // The message box: its template, its controls and the texts of its buttons.
    struct
    {
        int templateId = 0, firstButton = 0, secondButton = 0, noTips = 0;
        CString ok, cancel, yes, no;
    } messageBox;

    // The progress window.
    struct
    {
        int templateId = 0, bar = 0, message = 0, percent = 0, cancel = 0;
        CString cancelQuestion;
    } progressWindow;

    int tooltipTemplate = 0, commandListTemplate = 0;

    CStringArray pageTips; // of the page buttons in grids: first, previous, next and last page

    // Lists, tree-lists and their scroll bars.
    struct
    {
        COLORREF backColor = RGB(50, 50, 50);
        Gradient treeBackground{RGB(58, 58, 58), RGB(46, 46, 46)};
        COLORREF textColor = RGB(236, 236, 236);
        COLORREF gridColor = RGB(66, 66, 66);
        Gradient header{RGB(106, 106, 106), RGB(86, 86, 86)};
        COLORREF selectionColor = RGB(48, 104, 136);
        COLORREF idleSelectionColor = RGB(88, 88, 88); // while another window has the focus
        int rowHeight = 20;
        COLORREF trackColor = RGB(58, 58, 58);
        COLORREF thumbColor = RGB(118, 118, 118);
    } list;
};
