// Draws the headings in a dialog: bold, in the accent colour, above a line.
#pragma once

#include "framework/wnd.h"

// For each heading, the template has a hidden static text that sets its place and its text.
void DrawHeadings(const CWnd& dialog, const CDC& dc, std::initializer_list<int> ids);
