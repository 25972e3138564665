// Helps users who start a program from within a ZIP file. Windows then unpacks only the program itself.
#pragma once

#include <initializer_list>

// Returns whether one of these folders is beside the program. If none is, tells the user to unpack the ZIP
// file.
bool RequireUnpacked(std::initializer_list<const char*> folders, const wchar_t* programName);
