// Reads and writes captions in common text formats: plain lines, SubRip and SAMI. The readers accept any
// text, use what is valid, and give it the style of `model`. The lines of a caption are separated by CR LF.
// Nothing here needs Windows.
#pragma once

#include "editor/project/content/companions.h"

using Captions = std::vector<CaptionItem>;

// Returns a caption without a start time for every line that isn't empty.
Captions ReadPlainText(std::string_view text, const CaptionItem& model);
Captions ReadSubRip(std::string_view text, const CaptionItem& model);
// If there are several languages, reads the English one, or else the first. A caption ends at the next SYNC
// of its language.
Captions ReadSami(std::string_view text, const CaptionItem& model);

CString WritePlainText(const Captions& captions);
// Sorts by time, and skips captions without a start time or a text.
CString WriteSubRip(Captions captions);
