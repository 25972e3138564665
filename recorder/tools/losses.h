// Names what a tool leaves out of its result, so that nothing is lost without a word.
#pragma once

#include "framework/text.h"

// Asks before a long recording gets fewer frames per second in a Flash movie. Returns whether to convert it.
bool AcceptsLosses(const CString& source, const CString& target);

// They return lines for the user, each after a line break, or nothing. Only a conversion between our own
// formats keeps the quiz, SWF files have no sound, and some films are too large for many players. The windows
// keep working meanwhile.
CString LossesOfConversion(const CString& source, const CString& target);
// Cutting and merging only take the chosen files, without further parts and the webcam's film. Call these
// functions on the worker thread before WriteNewFilm, which can rename a source.
CString LossesOfCut(const CString& source, const CString& target);
CString LossesOfMerge(const CStringArray& sources, const CString& target);
// Names the other parts of a recording that was split, of which a tool has only changed this file.
CString LossesOfChange(const CString& file);
// Names all of the files but the first one, in the same form.
CString FurtherParts(const CStringArray& files);
