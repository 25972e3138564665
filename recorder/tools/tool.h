// What the tools of the recorder's menus have in common. A tool is a function that asks the user, does its
// work and says how that went. It returns the file that it has made or renamed, else no text.
#pragma once

#include "common/files/filedialogs.h"

struct RecorderSettings;

struct ToolCall
{
    HWND owner;
    RecorderSettings& settings;
    CString tempFolder;
    CString file; // the selected one
};

// One entry for each of these extensions, such as ".avi".
FileFilters FiltersFor(const CStringArray& extensions);
// Asks for the name of a new file, and again when it is that of a source. No text after Cancel.
CString ChooseTarget(HWND owner, const FileFilters& filters, const CString& suggestion,
                     const CStringArray& sources);

// A recording in our player, other files in that of the system.
void PlayFile(const CString& path);
