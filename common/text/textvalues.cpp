/*
 * Writes a font as 13 numbers and a face name, and reads it back. The text doesn't name its
 * fields, so both functions must keep the same order.
 */
#include "common/text/textvalues.h"

#include <cstdlib>

#include "common/text/strings.h"
#include "framework/wide.h"

CString FormatLogFont(const LOGFONTW& font)
{
    const CString face = Trim(Narrow(font.lfFaceName));
    if (face.empty()) return {};
    return Format("%ld,%ld,%ld,%ld,%ld,%d,%d,%d,%d,%d,%d,%d,%d,%s", font.lfHeight, font.lfWidth,
                  font.lfEscapement, font.lfOrientation, font.lfWeight, font.lfItalic, font.lfUnderline,
                  font.lfStrikeOut, font.lfCharSet, font.lfOutPrecision, font.lfClipPrecision, font.lfQuality,
                  font.lfPitchAndFamily, face.c_str());
}

void ParseLogFont(std::string_view text, LOGFONTW& font)
{
    const CStringArray fields = SplitString(text, ",");
    // This check comes before the first assignment, so that a short text can't leave the font half
    // changed.
    if (fields.size() < 14) return;
    LONG* const numbers[] = {&font.lfHeight, &font.lfWidth, &font.lfEscapement, &font.lfOrientation,
                             &font.lfWeight};
    BYTE* const bytes[] = {&font.lfItalic,  &font.lfUnderline,     &font.lfStrikeOut,
                           &font.lfCharSet, &font.lfOutPrecision,  &font.lfClipPrecision,
                           &font.lfQuality, &font.lfPitchAndFamily};
    size_t field = 0;
    // A field that doesn't start with a number gives 0.
    for (LONG* number : numbers) *number = std::atoi(fields[field++].c_str());
    for (BYTE* byte : bytes) *byte = BYTE(std::atoi(fields[field++].c_str()));

    std::wstring face = Wide(Trim(fields[field]));
    // The array needs room for a final null, so at most 31 characters are copied. Filling it with
    // nulls first ends a shorter name and removes the old one.
    if (face.size() >= LF_FACESIZE) face.resize(LF_FACESIZE - 1);
    std::fill(std::begin(font.lfFaceName), std::end(font.lfFaceName), L'\0');
    std::copy(face.begin(), face.end(), font.lfFaceName);
}
