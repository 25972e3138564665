#pragma once

// The first one of each row of buttons; the others follow it.
#define IDD_DRAWING_TOOLBOX 21500
#define IDC_DRAWING_TOOL 21501
#define IDC_DRAWING_COLOR 21506
#define IDC_DRAWING_WIDTH 21512
#define IDC_CLEAR_DRAWING 21515
