// Shows folders and files in Windows Explorer. If a program had no right to write somewhere, Windows
// redirects its files to the user's VirtualStore; these functions then show the redirected file.
#pragma once

#include <functional>

#include "framework/text.h"

// Returns the path in the user's VirtualStore if the file is there, and the path itself otherwise.
CString PreferVirtualStore(std::string_view path);

// Returns false if Explorer did not start.
bool OpenFolderInExplorer(std::string_view folder);
// Opens the folder with the file selected. Returns false if the file is missing or Explorer did not start.
bool OpenFolderSelectFile(std::string_view path);

// Starts Explorer for both functions. Tests replace it to record the calls.
extern std::function<bool(const char* options, const CString& path)> StartExplorer;
