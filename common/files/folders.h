// What lies in folders. A missing folder is like an empty one. Large trees take their time: work on them in a
// thread of its own.
#pragma once

#include "framework/text.h"

// Names without the folder, in the order of the disk.
CStringArray ListFilesInFolder(std::string_view folder, std::string_view pattern = "*");
CStringArray ListSubfolders(std::string_view folder, std::string_view pattern = "*");
// Of a path with wildcards, "." and ".." included where they match.
int CountMatchingFiles(std::string_view path);
bool IsFolderEmpty(std::string_view folder);

// Each is true when nothing is left of what it deletes. A link to another folder goes, never what it leads
// to.
bool DeleteFilesInFolder(std::string_view folder, std::string_view pattern = "*"); // read-only ones stay
bool EmptyFolder(std::string_view folder, std::string_view pattern = "*");         // subfolders too
bool DeleteFolderTree(std::string_view folder);

// Makes the target folder, not those above it. Goes on after a file that fails, and is false then. Moving
// leaves the emptied source folders. Links to other folders are left out.
bool CopyFolderTree(std::string_view source, std::string_view target, bool move = false);
