// Paths and their parts. A path is an absolute one in any language, of any length; folders are given without
// a backslash at their end.
#pragma once

#include "framework/text.h"

// Also true for a folder, for wildcards that anything matches, and for every text with a colon behind its
// second character, such as a web address. A drive alone ("C:\") and a path ending in a backslash do not
// count.
bool FileExists(std::string_view path);
bool IsFolder(std::string_view path); // a drive alone, too

// Whether both paths lead to one file or folder, however they spell it: with "/", "..", other letters, or by
// a link, a second drive letter or a share. Of files that do not exist yet, only the full paths are compared.
bool IsSameFile(std::string_view one, std::string_view other);

// Of "C:\Films\Tour.2.mp4": "Tour.2.mp4", "C:\Films", "Tour.2" and ".mp4".
CString GetFileNameOfPath(std::string_view path);
CString GetFolderOfPath(std::string_view path); // the whole text when it has no backslash
CString GetFileTitleOfPath(std::string_view path);
CString GetFileExtension(std::string_view path);
// In any case of letters; the extension has its dot.
bool HasExtension(std::string_view path, const CString& extension);
// The folder above, for a path in the root of a drive the path itself when it exists.
CString GetParentFolder(std::string_view path);

// The running program's own file, its folder, and its name without ".exe".
CString GetModulePath();
CString GetModuleFolder();
CString GetModuleTitle();
