// Reads and writes captions in common text formats: plain lines, SubRip, SUB and SAMI. The readers accept any
// text, use what is valid, and give it the style of `model`. The lines of a caption are separated by CR LF.
// Nothing here needs Windows.
#pragma once

#include "editor/project/content/companions.h"

using Captions = std::vector<CaptionItem>;

// Returns a caption without a start time for every line that isn't empty.
Captions ReadPlainText(std::string_view text, const CaptionItem& model);
Captions ReadSubRip(std::string_view text, const CaptionItem& model);
// Lines such as "{25}{100}Hi|there" contain frames, which are converted with the frame rate of the film
// unless the file has its own. Others contain times: "0:00:01.00,0:00:04.00", followed by a line
// "Hi[br]there".
Captions ReadSub(std::string_view text, const CaptionItem& model, double frameRate);
// If there are several languages, reads the English one, or else the first. A caption ends at the next SYNC
// of its language.
Captions ReadSami(std::string_view text, const CaptionItem& model);

CString WritePlainText(const Captions& captions);
// Sorts by time, and skips captions without a start time or a text.
CString WriteSubRip(Captions captions);
