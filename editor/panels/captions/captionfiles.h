// Captions from and to a file of the kind that its extension names.
#pragma once

#include "editor/panels/captions/captiontexts.h"

// All that can be read, in any encoding. Those of a ".cap" file keep their own looks.
Captions ReadCaptionFile(const CString& path, const CaptionItem& model);
// What a ".txt", ".cap" or ".srt" file of them holds; empty when none of them goes into that kind.
CString CaptionFileBytes(const CString& path, const Captions& captions);
