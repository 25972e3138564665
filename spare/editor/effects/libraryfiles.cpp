#include "spare/editor/effects/libraryfiles.h"

#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "editor/effects/overlays/maskfile.h"

MaskLibrary LoadMaskFile(const CString& path)
{
    MaskLibrary library;
    const std::vector<CStringArray> columns = ReadCommentedListFile(path, 2);
    for (size_t i = 0; i < columns[0].size(); ++i)
        library.entries.push_back(LoadMask(GetFolderOfPath(path) + "\\", columns[0][i], columns[1][i]));
    return library;
}

MotionPresetLibrary LoadMotionFile(const CString& path)
{
    MotionPresetLibrary library;
    library.Load(ReadTextFileToArray(path, "\r\n"), GetFolderOfPath(path) + "\\Motion");
    return library;
}
