// Uses every control of the dialogs for items once, with the keyboard, in a project with several tracks. Each
// must change a picture, the sound, or a text that the player or the editor's lists show. Undo must remove
// the change, and the saved project must contain it.
#include <commctrl.h>
#include <functional>

#include "editor/dialogs/audio/resource.h"
#include "editor/dialogs/captions/resource.h"
#include "editor/dialogs/clip/resource.h"
#include "editor/dialogs/cursors/resource.h"
#include "editor/dialogs/effects/resource.h"
#include "editor/dialogs/transitions/resource.h"
#include "editor/panels/callouts/resource.h"
#include "editor/panels/captions/resource.h"
#include "editor/panels/cursors/resource.h"
#include "editor/panels/markers/resource.h"
#include "editor/panels/quizzes/resource.h"
#include "editor/panels/resource.h"
#include "editor/panels/transitions/resource.h"
#include "editor/project/resource.h"
#include "framework/resources.h"
#include "tests/editor/panels/lessoneditor.h"

namespace {

// One dialog and how to reach it. The test finds the controls itself, so a new control is tested
// without an entry here, unless it has no result.
struct DialogCase
{
    const char* name;
    Element element; // is selected before the command
    int command;
    std::optional<PageNumber> page;      // without one, the timeline gets the command
    std::vector<int> withoutResult = {}; // controls that only help to use the dialog
};

// The dialog is opened again for every single control. `InDialog` handles opening and closing, and
// `ControlsOf` tells what can be used on the page that is visible at that moment.
class EveryControl : public LessonEditor, public testing::WithParamInterface<DialogCase>
{
protected:
    // Opens the dialog, calls the function and presses OK.
    void InDialog(const std::function<void(CWnd&)>& user)
    {
        const DialogCase& tested = GetParam();
        if (tested.page) Window().TaskPane().ChoosePage(*tested.page);
        Project().Select({});
        Project().Select(tested.element);
        // Only registers the function. It runs when the command further down opens the dialog, so
        // this has to come first.
        WhenDialogOpens([&](CWnd& dialog) {
            // The handle from the last opening belongs to a window that is gone, and some dialogs
            // have no tabs.
            tabs = nullptr;
            for (HWND child = GetTopWindow(dialog); child; child = GetWindow(child, GW_HWNDNEXT))
                if (IsClass(child, WC_TABCONTROLW)) tabs = child;
            user(dialog);
            // The dialogs use one of two ids for OK, so only a button that exists is pressed.
            for (const int id : {IDOK, IDC_AUDIO_ITEM_OK})
                if (dialog.Item(id)) dialog.Send(WM_COMMAND, id);
            // A dialog that refuses its values stays open. Cancel closes it, so that the command
            // can return and the test can go on after the failure.
            if (const CString refusal = TakeMessages(); !refusal.empty()) {
                ADD_FAILURE() << refusal;
                dialog.Send(WM_COMMAND, IDCANCEL);
            }
        });
        if (tested.page)
            PageCommand(tested.command);
        else
            Timeline().Send(WM_COMMAND, WPARAM(tested.command));
        EXPECT_EQ(TakeMessages(), "");
    }

    // Returns what Tab or an arrow key reaches, except OK, Cancel and the tabs. What is already chosen can't
    // be changed by choosing it.
    static std::vector<HWND> ControlsOf(HWND dialog, bool sideTabs = false)
    {
        std::vector<HWND> controls;
        // Has no captures, because EnumChildWindows needs a plain function. The list is passed as
        // its parameter instead. TRUE continues with the next window.
        const auto add = [](HWND control, LPARAM list) -> BOOL {
            // IsWindowVisible also looks at the parents, so controls on a hidden page are left
            // out.
            if (IsWindowVisible(control) && IsWindowEnabled(control))
                reinterpret_cast<std::vector<HWND>*>(list)->push_back(control);
            return TRUE;
        };
        // Visits the children of children too, which reaches controls inside the pages of a
        // dialog.
        EnumChildWindows(dialog, add, LPARAM(&controls));
        std::erase_if(controls, [=](HWND control) {
            const LONG_PTR style = GetWindowLongPtrW(control, GWL_STYLE);
            const int id = GetDlgCtrlID(control);
            const bool isRadio = SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_RADIOBUTTON;
            // Must come before the check for chosen radio buttons. Otherwise the current side tab
            // would be missing from the list and the index of the others would be wrong.
            if (id >= IDC_PIP_SIDE_TAB && id < IDC_PIP_SIDE_TAB + 4) return !sideTabs;
            if (isRadio && SendMessageW(control, BM_GETCHECK, 0, 0) == BST_CHECKED) return true;
            // Radio buttons stay even without WS_TABSTOP, since the arrow keys reach them.
            return sideTabs || !(isRadio || style & WS_TABSTOP) || IsClass(control, WC_TABCONTROLW) ||
                   id == IDOK || id == IDCANCEL || id == IDC_AUDIO_ITEM_OK || id == IDC_AUDIO_ITEM_CANCEL;
        });
        return controls;
    }

    HWND tabs = nullptr;
};

// Goes through all pages and all their controls, with one opening of the dialog for each. A
// control must change the outcome unless the case lists it, and every control starts from
// `original`.
TEST_P(EveryControl, ChangesTheProjectUntilUndo)
{
    struct Page
    {
        int tab, sideTab;
    };
    // Only the first page is known at the beginning. The others are added while the loop runs, so
    // it uses an index, which stays valid when the vector grows.
    std::vector<Page> pages{{0, 0}};
    for (size_t page = 0; page < pages.size(); ++page) {
        // One, so that the dialog is opened at least once. The real number is only known inside
        // it.
        size_t controlCount = 1;
        for (size_t index = 0; index < controlCount; ++index) {
            // A copy, because adding pages may move the elements of the vector.
            const auto [tab, sideTab] = pages[page];
            int id = 0;
            CString name;
            chosenFiles = {picture};
            InDialog([&](CWnd& dialog) {
                if (tabs) SetFocus(tabs);
                for (int i = 0; i < tab; ++i) PressKey(VK_RIGHT);
                // Adds each page once: the first visit to a tab adds its side tabs, and the first
                // tab also adds the other tabs. With three tabs, of which the second has four side
                // tabs, the order is 0.0, 1.0, 2.0, 1.1, 1.2, 1.3.
                if (index == 0 && sideTab == 0) {
                    const int sideTabCount = int(ControlsOf(dialog, true).size());
                    for (int i = 1; i < sideTabCount; ++i) pages.push_back({tab, i});
                    if (tabs && tab == 0)
                        for (int i = 1; i < SendMessageW(tabs, TCM_GETITEMCOUNT, 0, 0); ++i)
                            pages.push_back({i, 0});
                }
                if (sideTab > 0) {
                    SetFocus(ControlsOf(dialog, true).at(sideTab));
                    PressKey(VK_SPACE);
                }
                // Read after the tabs are switched, since only visible controls are listed.
                const std::vector<HWND> controls = ControlsOf(dialog);
                controlCount = controls.size();
                if (index >= controlCount) return;
                id = GetDlgCtrlID(controls[index]);
                name = Format("control %d \"%s\" on page %d.%d", id, WindowText(controls[index]).c_str(), tab,
                              sideTab);
                Use(controls[index], dialog);
            });
            // The page has no control with this index, so nothing was used.
            if (name.empty()) continue;
            SCOPED_TRACE(name);
            const Outcome changed = OutcomeOf(Project().Content());
            EXPECT_EQ(changed != before, !std::ranges::count(GetParam().withoutResult, id));
            // The content may differ although the outcome doesn't, so it is put back directly
            // instead of relying on Undo.
            if (changed == before) {
                // A change may be too small to be visible.
                Project().Change([this](ProjectContent& content) { content = original; });
                continue;
            }
            EXPECT_TRUE(OutcomeOf(Reopened()) == changed) << "the saved project is different";
            Project().Undo();
            // Ends the test on failure, because the next controls would start from a changed
            // project.
            ASSERT_TRUE(Project().Content() == original) << "Undo doesn't revert it";
        }
    }
}

// Cases without a list expect a result from every control. The last two have no page, so the
// timeline opens their dialogs for the selected clip.
INSTANTIATE_TEST_SUITE_P(
    Dialogs, EveryControl,
    testing::Values(
        DialogCase{"Callout", {ElementKind::Callout, 0}, ID_CALLOUT_PROPERTIES, PageNumber::Callouts},
        DialogCase{"CalloutGradient", {ElementKind::Callout, 0}, ID_GRADIENT_FILLING, PageNumber::Callouts},
        DialogCase{
            "CalloutTransparency", {ElementKind::Callout, 0}, ID_CALLOUT_TRANSPARENCY, PageNumber::Callouts},
        DialogCase{"Caption", {ElementKind::Caption, 1}, ID_EDIT_CAPTION, PageNumber::Captions},
        DialogCase{
            "CaptionDuration", {ElementKind::Caption, 1}, ID_SET_CAPTION_DURATION, PageNumber::Captions},
        DialogCase{
            "CaptionTimes",
            {ElementKind::Caption, 1},
            ID_BATCH_SET_TIME,
            PageNumber::Captions,
            // They only say what the duration and the times are for.
            {IDC_TIMING_START_CAPTION, IDC_TIMING_END_CAPTION, IDC_TIMING_INCREASE, IDC_TIMING_DECREASE}},
        DialogCase{"Effect",
                   {ElementKind::EffectEntry, 0, 0},
                   ID_PROPERTIES,
                   PageNumber::Effects,
                   {IDC_EFFECT_KEEP_ASPECT}},
        DialogCase{"Cursor",
                   {ElementKind::CursorEffect, 0},
                   ID_EDIT_CURSOR_EFFECT,
                   PageNumber::CursorEffects,
                   // It needs a picture that was imported before.
                   {IDC_IMPORTED_CURSOR}},
        DialogCase{"Marker", {ElementKind::Marker, 0}, ID_PROPERTIES, PageNumber::Markers},
        DialogCase{"Quiz", {ElementKind::QuizItem, 0}, ID_EDIT_QUIZ_ENTRY, PageNumber::Quiz},
        DialogCase{"Transition",
                   {ElementKind::Transition, 0, 0},
                   ID_SET_TRANSITION,
                   PageNumber::Transitions,
                   {IDC_TRANSITION_PREVIEW}},
        DialogCase{"Film", {ElementKind::Item, 0, 0}, IDC_TOOL_PROPERTIES, {}},
        DialogCase{"Sound", {ElementKind::Item, 0, 1}, IDC_TOOL_PROPERTIES, {}}),
    [](const testing::TestParamInfo<DialogCase>& info) { return CString(info.param.name); });

} // namespace
