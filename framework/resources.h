// Loads resources of the program or of a language module. The texts, dialogs and menus of the language module
// come first, and the program's own ones replace what it lacks.
#pragma once

#include <windows.h>
#include <span>

#include "framework/text.h"

// Returns the text with that id, or an empty text if there is none.
CString LoadText(int id);

// Returns the bytes of a resource, or an empty span. They are valid as long as the module is loaded.
std::span<const std::byte> LoadResourceBytes(int id, const wchar_t* type);

// Loads the menu with that id. The caller destroys it.
HMENU LoadMenuResource(int id);

// Only tests and unused code call this.

void SetLanguageModule(HMODULE module); // Null removes the module. The caller keeps it loaded.
