// Captions in the texts of other programs: plain lines, SubRip and SAMI. The readers take what can be read of
// any text, and give it the look of `model`; the lines of a caption are parted by CR LF. Nothing here needs
// Windows.
#pragma once

#include "editor/project/content/companions.h"

using Captions = std::vector<CaptionItem>;

// A caption without a start for every line that is not empty.
Captions ReadPlainText(std::string_view text, const CaptionItem& model);
Captions ReadSubRip(std::string_view text, const CaptionItem& model);
// Of several languages the English one is read, else the first. A caption lasts until its language's next
// SYNC.
Captions ReadSami(std::string_view text, const CaptionItem& model);

CString WritePlainText(const Captions& captions);
// In the order of time; what has no start or no text is left out.
CString WriteSubRip(Captions captions);
