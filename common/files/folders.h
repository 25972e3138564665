// Lists, copies and deletes the contents of folders. A missing folder counts as an empty one. Use a worker
// thread for large trees.
#pragma once

#include "framework/text.h"

// Returns names without the folder, in the order of the disk.
CStringArray ListFilesInFolder(std::string_view folder, std::string_view pattern = "*");
CStringArray ListSubfolders(std::string_view folder, std::string_view pattern = "*");
// Takes a path with wildcards. "." and ".." count if they match.
int CountMatchingFiles(std::string_view path);
// Returns false for an existing folder whose content can't be read, for example if the user has no right to.
bool CanReadFolder(std::string_view folder);
bool IsFolderEmpty(std::string_view folder); // false if the folder can't be read

// These functions return true if nothing is left of what they delete. A link to another folder is deleted,
// but never what it leads to.
bool EmptyFolder(std::string_view folder, std::string_view pattern = "*"); // includes subfolders
bool DeleteFolderTree(std::string_view folder);

// Only tests and unused code call this.

// Creates the target folder, but not its parents. It continues after a file that fails, and then returns
// false. Moving leaves the empty source folders behind. Links to other folders are skipped.
[[nodiscard]] bool CopyFolderTree(std::string_view source, std::string_view target, bool move = false);
