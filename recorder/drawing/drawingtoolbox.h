// The window with the tools, colours and widths for drawing on the screen.
#pragma once

#include <array>

#include "recorder/drawing/stroke.h"
#include "skin/controls/toolbutton.h"
#include "skin/skindialog.h"

class DrawingToolbox : public SkinDialog
{
public:
    DrawingToolbox(DrawingStyle& style, std::function<void()> clear);

    // Moves it beside the area if there is room, and otherwise to the top of the area.
    void PlaceAt(const CRect& area);

private:
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override { Show(false); }
    void OnMinimizeButton() override { Show(false); }
    void Choose(int id);
    void Clear() { clear(); }
    void ShowStyle();

    DrawingStyle& style;
    const std::function<void()> clear;
    std::array<ToolButton, 5> tools;
    std::array<ToolButton, 6> colors;
    std::array<ToolButton, 3> widths;
    ToolButton clearButton;
};
