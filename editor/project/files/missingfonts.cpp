/*
 * Collects the faces used by captions and callouts with text and by the font rows of effects, then
 * removes those that are installed.
 */
#include "editor/project/files/missingfonts.h"

#include <set>

#include "common/text/installedface.h"
#include "editor/effects/frames/effectrows.h"

CStringArray MissingFonts(const ProjectContent& content)
{
    // A set, so that a face used many times is looked up and listed once, in sorted order.
    std::set<CString> faces;
    for (const CaptionItem& caption : content.captions)
        if (!caption.style.text.empty()) faces.insert(caption.style.font.Usable().face);
    for (const CalloutItem& callout : content.callouts)
        if (!callout.text.empty()) faces.insert(callout.font.Usable().face);
    for (const Track& track : content.sequence.tracks)
        for (const EffectEntry& entry : track.effectSet.entries)
            for (const EffectRow& row : EffectRows(entry.effectId))
                if (row.kind == EffectRow::Font) faces.insert(row.Face(entry.params).Usable().face);
    std::erase_if(faces, [](const CString& face) { return IsInstalledFace(InstalledFace(face, FW_NORMAL)); });
    return {faces.begin(), faces.end()};
}
