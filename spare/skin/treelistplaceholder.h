// A window class for the placeholders of a TreeListFrame, so that a dialog template can name it.
#pragma once

constexpr wchar_t treeListPlaceholderClass[] = L"TREELISTFRAME";

// Call it before the dialog is created. Returns whether the class exists.
bool RegisterTreeListPlaceholder();
