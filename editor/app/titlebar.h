// The bar at the top of the main window. Its buttons are children of that window and send their commands to
// it.
#pragma once

#include <array>

#include "skin/controls/toolbutton.h"

class TitleBar
{
public:
    static constexpr int Height = 48;

    explicit TitleBar(const CWnd& window) : window(window) {}

    void Create();
    void Arrange(const CRect& rect);
    void Paint(const CDC& dc, const Gradient& colors, const CString& projectName) const;
    // Returns the point where the menu of the button with this command opens.
    CPoint DropPoint(int command) const;

private:
    void ArrangeTools();
    void ArrangeFromRight();

    const CWnd& window;
    CRect band;
    ToolButton programButton, produceButton;
    std::array<ToolButton, 6> tools;
    std::array<ToolButton, 3> windowButtons; // from right to left
};
