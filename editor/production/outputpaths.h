// The folders and names of productions.
#pragma once

#include "editor/places.h"
#include "editor/project/content/projectcontent.h"

// Returns the editor's default folder, and creates it if it is missing.
CString StandardOutputFolder();
// Returns the last folder that the user has selected, or the default one if it no longer exists. If only its
// drive isn't connected, it is used again next time.
CString ProductionFolder();
void SetProductionFolder(const CString& folder);

// Adds the extension unless the path already ends with it, in any case.
CString WithExtension(const CString& path, const CString& extension);

// Tells the user and returns false if the project uses this file.
bool CheckNotASource(const ProjectContent& content, const CString& path);
// Asks the user if the file already exists.
bool MayReplace(const CString& path);
