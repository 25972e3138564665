// Resources of the program and of the modules laid over it. A language library is such a module: its texts,
// dialogs and menus are found first, and what it lacks comes from the program.
#pragma once

#include <windows.h>
#include <span>

#include "framework/text.h"

void SetLanguageModule(HMODULE module); // null takes it away again; the caller keeps the module loaded

// The text with that id, empty when there is none.
CString LoadText(int id);

// The bytes of a resource, empty when there is none. They stay valid as long as the module.
std::span<const std::byte> LoadResourceBytes(int id, const wchar_t* type);

// The menu with that id, owned by the caller.
HMENU LoadMenuResource(int id);
