// The headings of a dialog's sections: bold, in the accent colour, over a rule.
#pragma once

#include "framework/wnd.h"

// A hidden static of the template says where each heading stands, and what.
void DrawHeadings(const CWnd& dialog, const CDC& dc, std::initializer_list<int> ids);
