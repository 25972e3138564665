/*
 * Manages the voice recordings through their file names: a mark at the beginning means that a
 * recording still waits for its film. NewDubTake gives out such names, KeepDubTake replaces the
 * mark, and RecoverDubTakes does so for files left in the folder.
 */
#include "recorder/tools/sound/dubtakes.h"

#include <shlobj.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/files/writablefolder.h"
#include "framework/filedraft.h"
#include "framework/wide.h"
#include "recorder/settings/outputformat.h"

static constexpr std::string_view Mark = "dubbing_";

CString VoiceFolder(const CString& settingsFolder)
{
    const CString own = MakeFolderForUser(CSIDL_MYMUSIC);
    return (own.empty() ? settingsFolder : own) + "\\audio";
}

CString NewDubTake(const CString& voiceFolder)
{
    // The time runs from the year down to the second, so the names sort by age, which
    // RecoverDubTakes relies on.
    return UnusedPath(voiceFolder + "\\" + CString(Mark) + FormatLocalTime("%Y-%m-%d_%H%M%S") + ".mp3");
}

CString KeepDubTake(const CString& take)
{
    // Cuts off the length of the mark without looking, so the name must begin with it:
    // dubbing_X.mp3 becomes voice_X.mp3.
    const CString voice =
        UnusedPath(GetFolderOfPath(take) + "\\voice_" + GetFileNameOfPath(take).substr(Mark.size()));
    return MoveFileW(WidePath(take).c_str(), WidePath(voice).c_str()) ? voice : "";
}

CStringArray RecoverDubTakes(const CString& voiceFolder, const CString& nameOfNewTake)
{
    CStringArray takes;
    for (const CString& name : ListFilesInFolder(voiceFolder, CString(Mark) + "*.mp3")) {
        const CString take = voiceFolder + "\\" + name;
        // Skips the new take and later ones, as well as empty files.
        if (name >= nameOfNewTake || GetFileSizeByName(take) <= 0) continue;
        if (const CString voice = KeepDubTake(take); !voice.empty()) takes.push_back(voice);
    }
    return takes;
}
