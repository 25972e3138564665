// Works with paths and their parts. Paths are absolute, and may have any language and length. Folders are
// given without a trailing backslash.
#pragma once

#include "framework/text.h"

// Also returns true for a folder, for wildcards with a match, and for any text with a colon after its second
// character, such as a web address. Returns false for a drive alone ("C:\") and for a path with a trailing
// backslash.
bool FileExists(std::string_view path);
bool IsFolder(std::string_view path); // also true for a drive alone

// Returns whether both paths lead to the same file or folder, even if they are spelt differently or use a
// link, another drive letter or a share. For files that don't exist yet, only the full paths are compared.
bool IsSameFile(std::string_view one, std::string_view other);

// For "C:\Films\Tour.2.mp4", these functions return "Tour.2.mp4", "C:\Films", "Tour.2" and ".mp4".
CString GetFileNameOfPath(std::string_view path);
CString GetFolderOfPath(std::string_view path); // the whole text if it has no backslash
CString GetFileTitleOfPath(std::string_view path);
CString GetFileExtension(std::string_view path);
// The comparison is not case-sensitive. The extension includes its dot.
bool HasExtension(std::string_view path, const CString& extension);
// Returns the parent folder. For an existing path in the root of a drive, returns the path itself.
CString GetParentFolder(std::string_view path);

// Return the path of the running program, and its folder.
CString GetModulePath();
CString GetModuleFolder();
