// Shows folders and files in Windows' Explorer. Where Windows keeps the user's own copy of them, because the
// program that wrote them had no rights there, that copy is shown.
#pragma once

#include <functional>

#include "framework/text.h"

// That copy in the user's VirtualStore, or the path itself when there is none.
CString PreferVirtualStore(std::string_view path);

// False when Explorer did not start.
bool OpenFolderInExplorer(std::string_view folder);
// Selects the file in its folder. False also for a missing file.
bool OpenFolderSelectFile(std::string_view path);

// What both of them end in. Tests put a recorder of the calls here.
extern std::function<bool(const char* options, const CString& path)> StartExplorer;
