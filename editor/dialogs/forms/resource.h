// What the templates of forms have in common.
#pragma once

// clang-format off
#define FORM_POPUP STYLE WS_POPUP | DS_SETFONT | DS_CENTER FONT 9, "Segoe UI"
#define FORM_PAGE STYLE WS_CHILD | DS_SETFONT | DS_CONTROL FONT 9, "Segoe UI"
#define FORM_SLIDER(id, x, y, width) \
    CONTROL "", id, TRACKBAR_CLASS, TBS_NOTICKS | TBS_BOTH | WS_TABSTOP, x, y + 1, width, 12
#define FORM_BUTTONS(width, height) \
    DEFPUSHBUTTON "Ok", IDOK, width - 105, height - 20, 46, 14, WS_GROUP \
    PUSHBUTTON "Cancel", IDCANCEL, width - 54, height - 20, 46, 14
#define FORM_LIST (CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP)
#define FORM_LINES (ES_MULTILINE | ES_WANTRETURN | WS_VSCROLL)
// clang-format on
