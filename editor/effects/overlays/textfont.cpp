/*
 * Replaces missing properties of a font, and converts fonts to and from a record with a face name
 * of fixed width.
 */
#include "editor/effects/overlays/textfont.h"

#include "editor/effects/overlays/storedname.h"

TextFont TextFont::Usable() const
{
    TextFont font = *this;
    const bool faceless = face.empty() || face == "System";
    if (faceless) font.face = "Times New Roman";
    if (faceless || height == 0) font.height = 16;
    return font;
}

StoredTextFont ToStored(const TextFont& font)
{
    // Takes just the measures, the base of the font.
    StoredTextFont stored{font};
    StoreName(stored.face, font.face);
    return stored;
}

TextFont FromStored(const StoredTextFont& stored)
{
    return {stored.measures, StoredName(stored.face)};
}
