// The interface of the tools in the recorder's menus. A tool is a function that asks the user, does its work
// and shows the result. It returns the path of the file that it has created or renamed, or an empty text.
#pragma once

#include "common/files/filedialogs.h"

struct RecorderSettings;

struct ToolCall
{
    HWND owner;
    RecorderSettings& settings;
    CString tempFolder;
    CString file; // the selected file; a long recording continues in others, which PartsOf returns
};

// Returns a filter for each extension, such as ".avi".
FileFilters FiltersFor(const CStringArray& extensions);
// Asks for the name of a new file, which must not be one of the sources. Returns an empty text after Cancel.
CString ChooseTarget(HWND owner, const FileFilters& filters, const CString& suggestion,
                     const CStringArray& sources);

// If the file exists, asks the user whether to replace it.
bool MayReplaceFile(const CString& path);

// Returns the path of our player, which also becomes a part of every self-playing file.
CString PlayerProgram();
// Plays a recording in our player. Other files open in the default program.
void PlayFile(const CString& path);
