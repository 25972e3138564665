/*
 * Drives a running editor through its own buttons, menus and dialogs to add overlays, and checks
 * colours in a finished film. The steps that add something share a pattern: open the page, press a
 * button, fill in the dialog that follows and close it with OK. They take no position, so the
 * result depends on the state in which the caller left the editor. ExpectColors works on the film
 * alone and needs no editor.
 */
#include "tests/e2e/explaining.h"

#include <gtest/gtest.h>

#include "editor/app/resource.h"
#include "editor/dialogs/callouts/resource.h"
#include "editor/dialogs/captions/resource.h"
#include "editor/dialogs/cursors/resource.h"
#include "editor/dialogs/transitions/resource.h"
#include "editor/panels/resource.h"
#include "editor/panels/callouts/resource.h"
#include "editor/panels/captions/resource.h"
#include "editor/panels/cursors/resource.h"
#include "editor/panels/transitions/resource.h"
#include "editor/panels/pagehost.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/support/input.h"
#include "tests/support/media.h"

void Type(HWND edit, const CString& text)
{
    // The message goes straight to the control, one UTF-16 unit at a time, so the text doesn't
    // depend on the keyboard layout or the focus.
    for (const wchar_t letter : Wide(text)) SendMessageW(edit, WM_CHAR, letter, 1);
}

void AddCallout(const RunningEditor& editor, const CString& text)
{
    ClickControl(editor, IDC_PAGE_BUTTON + int(PageNumber::Callouts));
    ClickControl(editor, ID_ADD_CALLOUT);
    WaitForControl(editor.Window(), IDC_RECORD_LIST);
    PressKey(VK_RETURN);
    Type(WaitForControl(editor.Dialog(), IDC_CALLOUT_TEXT), text);
    editor.Answer(IDOK);
    ChooseFromMenu(editor, ID_FILLING_MENU, 'G'); // changes red to green
    editor.Answer(IDOK);
}

void AddCaption(const RunningEditor& editor, const CString& text)
{
    ChooseFromMenu(editor, IDC_PAGE_BUTTON + 6, 'C');
    ClickControl(editor, ID_ADD_CAPTION);
    ClickControl(editor, ID_EDIT_CAPTION);
    Type(WaitForControl(editor.Dialog(), IDC_CAPTION_TEXT), text);
    editor.Answer(IDOK);
}

void HighlightCursor(const RunningEditor& editor)
{
    ClickControl(editor, IDC_PAGE_BUTTON + int(PageNumber::CursorEffects));
    ClickControl(editor, ID_ADD_CURSOR_EFFECT);
    ClickControl(editor, ID_EDIT_CURSOR_EFFECT);
    SendMessageW(WaitForControl(editor.Dialog(), IDC_DECORATION_SHAPE), WM_KEYDOWN, VK_DOWN, 1);
    SendMessageW(WaitForControl(editor.Dialog(), IDC_DECORATION_TRANSPARENCY), WM_KEYDOWN, VK_UP, 1);
    editor.Answer(IDOK);
}

void AddWipe(const RunningEditor& editor)
{
    ChooseFromMenu(editor, IDC_PAGE_BUTTON + 6, 'T');
    ClickControl(editor, ID_SET_TRANSITION);
    const HWND grid = WaitForControl(editor.Dialog(), IDC_TRANSITION_TYPES);
    CRect client;
    GetClientRect(grid, &client);
    // Fractions of the client area let the point scale with the grid: 500 by 300 pixels give (400,
    // 50).
    Click(grid, {client.Width() * 4 / 5, client.Height() / 6}); // "Wipe right"
    editor.Answer(IDOK);
}

void ExpectColors(const CString& film, const std::vector<ExpectedColor>& places)
{
    for (const auto& [what, ms, x, y, expected] : places) {
        const CString raw = film + ".raw";
        RunFFmpeg(Format(
            "-ss %.3f -i \"%s\" -frames:v 1 -vf format=rgb24,crop=1:1:iw*%d/100:ih*%d/100 -f rawvideo \"%s\"",
            ms / 1000.0, film.c_str(), x, y, raw.c_str()));
        uint32_t color = 0;
        // The crop leaves one pixel, thus three bytes. Each becomes 0 or 0xFF, so small losses
        // from compression don't matter: 200, 30, 90 gives 0xFF0000.
        for (const uint8_t part : ReadWholeFile(raw).value_or(""))
            color = color << 8 | (part > 127 ? 0xFF : 0);
        EXPECT_EQ(color, expected) << what;
    }
}
