#pragma once

#define IDD_DRAWING_TOOLBOX 21500
// These are the ids of the first tool, colour and width. The further ones follow them.
#define IDC_DRAWING_TOOL 21501
#define IDC_DRAWING_COLOR 21506
#define IDC_DRAWING_WIDTH 21512

#define IDC_CLEAR_DRAWING 21515
