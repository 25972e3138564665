#pragma once

#include <utility>

#include "framework/wnd.h"

// Disables and empties a text box while viewers don't see its text. `kept` remembers it until the user
// enables the box again.
inline void EnableFeedback(CWnd& dialog, int id, bool isSeen, CString& kept)
{
    if (isSeen == bool(IsWindowEnabled(dialog.Item(id)))) return;
    EnableWindow(dialog.Item(id), isSeen);
    const CString shown = dialog.ItemText(id);
    dialog.SetItemText(id, std::exchange(kept, shown));
}
