/*
 * Lists the *.dat files in the data folder for cursors as full paths in sorted order, without
 * opening them.
 */
#include "editor/dialogs/cursors/cursorpictures.h"

#include <algorithm>

#include "common/files/folders.h"
#include "editor/places.h"

CStringArray ShippedCursorPictures()
{
    const CString folder = Places().DataFile("Cursors\\Images");
    CStringArray paths = ListFilesInFolder(folder, "*.dat");
    std::ranges::sort(paths);
    for (CString& path : paths) path = folder + "\\" + path;
    return paths;
}
