#include "player/mediafile.h"

#include <windows.h>

#include "common/files/mediatypes.h"
#include "common/files/paths.h"
#include "common/system/process.h"
#include "common/system/waiting.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "skin/windows/askwithcancel.h"

bool IsMediaFile(const CString& path)
{
    const DWORD attributes = GetFileAttributesW(WidePath(path).c_str());
    if (attributes == INVALID_FILE_ATTRIBUTES || attributes & FILE_ATTRIBUTE_DIRECTORY) return false;
    return HasTypeOf(path, MediaTypes());
}

// The file may be on a disk that doesn't respond.
CString DescribeUnplayable(const CString& path)
{
    bool exists = true;
    const bool isAway = AskWithMessages([&] { return (exists = FileExists(path)) && !IsReadableNow(path); });
    if (!exists)
        return "This file is missing. If its disk or server isn't connected, connect it first:\n" + path;
    return (isAway ? "This file is in use by another program, or not yet on this computer. Please try again "
                     "later:\n"
                   : "This file cannot be played:\n") +
           path;
}

bool PlayMediaFile(const CString& path)
{
    const std::optional<bool> isMedia =
        AskWithCancel("Opening the file ...", [=] { return IsMediaFile(path); });
    if (!isMedia) return false;
    if (!*isMedia) {
        AfxMessageBox(DescribeUnplayable(path));
        return false;
    }
    if (OpenWithWindows(path)) return true;
    AfxMessageBox("Windows has no program that plays this file:\n" + path);
    return false;
}
