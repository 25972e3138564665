// Shows folders and files in Windows Explorer. If a program had no right to write somewhere, Windows
// redirects its files to the user's VirtualStore; these functions then show the redirected file.
#pragma once

#include <functional>
#include <stop_token>

#include "framework/text.h"

// Returns the path in the user's VirtualStore if the file is there, and the path itself otherwise.
CString PreferVirtualStore(std::string_view path);

// Both ask the disk, so a window calls them with AskWithCancel. Explorer doesn't start once the token is
// stopped.
//
// Returns false if Explorer did not start.
bool OpenFolderInExplorer(std::string_view folder, const std::stop_token& stop = {});
// Opens the folder with the file selected. Returns false if the file is missing or Explorer did not start.
bool OpenFolderSelectFile(std::string_view path, const std::stop_token& stop = {});

// Starts Explorer for both functions. Tests replace it to record the calls.
extern std::function<bool(const char* options, const CString& path)> StartExplorer;
