// Functions that use the output wizard like a user.
#pragma once

#include "editor/production/outputwizarddialog.h"
#include "framework/wide.h"
#include "tests/editor/production/producingeditor.h"
#include "tests/support/input.h"

// Open has to be called before the other functions, because they use the wizard without checking
// that it exists.
class WizardUser : public testing::Test
{
protected:
    void Open(bool withUpload = false)
    {
        wizard.emplace(editor.Project(), editor.libraries, editor.Window(), withUpload).Create();
        wizard->Show();
        SetForegroundWindow(*wizard);
    }
    HWND Control(int id) { return Shown(*wizard, id); }
    CString Text(int id) { return WindowText(Control(id)); }
    void Press(int id)
    {
        // A failed assertion only leaves Press; the calling test goes on.
        ASSERT_TRUE(Control(id)) << id;
        Click(Control(id));
    }
    void Type(int id, const CString& text) { SetWindowTextW(Control(id), Wide(text).c_str()); }
    void Select(int id, const CString& beginning)
    {
        ASSERT_GE(SendMessageW(Control(id), CB_SELECTSTRING, -1, LPARAM(Wide(beginning).c_str())), 0);
        // CB_SELECTSTRING doesn't notify the parent as a user's selection does, so the message is
        // sent here.
        SendMessageW(GetParent(Control(id)), WM_COMMAND, MAKEWPARAM(id, CBN_SELCHANGE), LPARAM(Control(id)));
    }
    bool HasEnded() { return !IsWindowVisible(*wizard); }

    // Declared before the wizard and so destroyed after it, as the wizard is given the editor's
    // project and libraries.
    ProducingEditor editor;
    std::optional<OutputWizardDialog> wizard;
};
