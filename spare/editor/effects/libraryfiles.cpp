#include "spare/editor/effects/libraryfiles.h"

#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "editor/effects/overlays/maskfile.h"
#include "spare/common/textfile.h"

MaskLibrary LoadMaskFile(const CString& path)
{
    MaskLibrary library;
    for (const CStringArray& row : ReadCommentedListFile(path, 2))
        library.entries.push_back(LoadMask(GetFolderOfPath(path) + "\\", row[0], row[1]));
    return library;
}

MotionPresetLibrary LoadMotionFile(const CString& path)
{
    MotionPresetLibrary library;
    library.Load(ReadTextFileToArray(path, "\r\n"), GetFolderOfPath(path) + "\\Motion");
    return library;
}

CaptionStyleLibrary LoadCaptionStyleFile(const CString& path)
{
    CaptionStyleLibrary library;
    library.Load(ReadTextFileToArray(path, "\r\n"), GetFolderOfPath(path) + "\\Motion");
    return library;
}

std::vector<EffectPattern> LoadPatternList(const CString& path, const CString& folder)
{
    std::vector<EffectPattern> patterns;
    for (const CStringArray& row : ReadCommentedListFile(path, 2)) {
        const CString picture = folder + "\\" + row[1] + ".dat";
        patterns.push_back({{row[0], row[1], picture}, LoadPicture(picture)});
    }
    return patterns;
}
