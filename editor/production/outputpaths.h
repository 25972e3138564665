// Where productions go, and what they are called.
#pragma once

#include "editor/places.h"
#include "editor/project/content/projectcontent.h"

// The editor's own folder for them; it is made when it is missing.
CString StandardOutputFolder();
// The one that the user chose last. When that has gone, the standard one takes its place.
CString ProductionFolder();
void SetProductionFolder(const CString& folder);

// Adds the extension unless the path ends in it, in any case.
CString WithExtension(const CString& path, const CString& extension);

// Tells the user when the film is made of that file.
bool CheckNotASource(const ProjectContent& content, const CString& path);
// Asks when there is a file already.
bool MayReplace(const CString& path);
