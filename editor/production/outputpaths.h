// Where productions go, and what they are called.
#pragma once

#include "editor/places.h"
#include "editor/project/content/sequence.h"

// The editor's own folder for them; it is made when it is missing.
CString StandardOutputFolder();
// The one that the user chose last. When that has gone, the standard one takes its place.
CString ProductionFolder();
void SetProductionFolder(const CString& folder);

// Adds the extension unless the path ends in it, in any case.
CString WithExtension(const CString& path, const CString& extension);

// A production never takes the place of a file that it is made of: the user is told so.
bool CheckNotASource(const Sequence& sequence, const CString& path);
// Asks when there is a file already.
bool MayReplace(const CString& path);
