#pragma once

// Each row of buttons has consecutive ids, which start with these.
#define IDD_DRAWING_TOOLBOX 21500
#define IDC_DRAWING_TOOL 21501
#define IDC_DRAWING_COLOR 21506
#define IDC_DRAWING_WIDTH 21512
#define IDC_CLEAR_DRAWING 21515
