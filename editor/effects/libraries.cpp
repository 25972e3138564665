#include "editor/effects/libraries.h"

#include "common/text/strings.h"
#include "common/text/table.h"
#include "editor/effects/overlays/maskfile.h"
#include "recfile/data/datafiles.h"

namespace {

CStringArray LinesOf(const CString& path)
{
    return SplitAnyOfToList(ReadDataFileText(path), "\r\n", true);
}

std::vector<CStringArray> RowsOf(const CString& path)
{
    return ParseCommentedLines(LinesOf(path), 3);
}

void LoadEffects(EffectLibrary& library, const CString& folder)
{
    const std::vector<CStringArray> pictures = RowsOf(folder + "lang_ef\\eng.dat");
    for (const CStringArray& row : RowsOf(folder + "effect.dat")) {
        const size_t id = library.entries.size();
        library.entries.push_back(
            {row[0], row[1], id < pictures.size() ? folder + "FS\\" + pictures[id][0] + ".dat" : ""});
    }
    for (const CStringArray& row : RowsOf(folder + "fpinfo.dat")) {
        const CString path = folder + "Fpts\\" + row[1] + ".dat";
        library.patterns.push_back({{row[0], row[1], path}, LoadPicture(path)});
    }
    library.defaultImage = LoadPicture(folder + "DefaultImdr.dat");
}

// Returns the text between the quotes of path="...".
CString PathData(const CString& field)
{
    const CStringArray pieces = SplitString(field, "\"");
    return pieces.size() > 1 ? pieces[1] : field;
}

} // namespace

void DrawingLibraries::Load(const CString& programFolder)
{
    *this = {};
    const CString datas = programFolder + "\\Datas\\";
    LoadEffects(effects, datas + "Effect\\");
    for (const CStringArray& row : RowsOf(programFolder + "\\SPET.dat")) effects.typeKeys.push_back(row[0]);
    for (const CStringArray& row : RowsOf(datas + "Masks\\init.msk"))
        masks.entries.push_back(LoadMask(datas + "Masks\\", row[0], row[1]));
    motions.Load(LinesOf(datas + "Effect\\motion.dat"), datas + "Effect\\Motion");
    captionMotions.Load(LinesOf(datas + "Caption\\capmotion.dat"), datas + "Caption\\Motion");
    captionStyles.Load(LinesOf(datas + "Caption\\capStyle.dat"), datas + "Caption\\Motion");
    for (const CStringArray& row : RowsOf(datas + "cltShapes.dat"))
        calloutShapes.push_back({{row[1], row[0]}, PathData(row[2])});
    for (const CStringArray& row : RowsOf(datas + "Transaction.dat"))
        transitions.push_back({row[1], row[0], datas + "Transitions\\" + row[1] + ".dat"});
}
