#include "editor/project/files/missingfonts.h"

#include <set>

#include "common/text/installedface.h"
#include "editor/effects/frames/effectrows.h"
#include "framework/dc.h"
#include "framework/wide.h"

// Also returns true if Windows uses another font for this name on every computer.
static bool IsInstalled(const CString& face)
{
    LOGFONTW wanted{.lfCharSet = DEFAULT_CHARSET};
    Wide(InstalledFace(face, FW_NORMAL)).copy(wanted.lfFaceName, LF_FACESIZE - 1);
    bool isFound = false;
    const auto find = [](const LOGFONTW*, const TEXTMETRICW*, DWORD, LPARAM param) {
        *reinterpret_cast<bool*>(param) = true;
        return 0;
    };
    EnumFontFamiliesExW(CClientDC(nullptr), &wanted, find, LPARAM(&isFound), 0);
    return isFound;
}

CStringArray MissingFonts(const ProjectContent& content)
{
    std::set<CString> faces;
    for (const CaptionItem& caption : content.captions)
        if (!caption.style.text.empty()) faces.insert(caption.style.font.Usable().face);
    for (const CalloutItem& callout : content.callouts)
        if (!callout.text.empty()) faces.insert(callout.font.Usable().face);
    for (const Track& track : content.sequence.tracks)
        for (const EffectEntry& entry : track.effectSet.entries)
            for (const EffectRow& row : EffectRows(entry.effectId))
                if (row.kind == EffectRow::Font) faces.insert(row.Face(entry.params).Usable().face);
    std::erase_if(faces, IsInstalled);
    return {faces.begin(), faces.end()};
}
