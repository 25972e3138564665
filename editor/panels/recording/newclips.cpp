#include "editor/panels/recording/newclips.h"

#include <set>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "editor/places.h"
#include "framework/file.h"
#include "framework/thread.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr std::string_view Mark = ".unfinished";

} // namespace

std::optional<CString> BeginClip(const CString& extension)
{
    return AskWithCancel("Loading ...", [=] {
        const CString path = Places().NewClipPath(extension);
        // If this fails, the recording will fail, too, and say so.
        std::ignore = ReplaceWholeFile(path + CString(Mark), "");
        return path;
    });
}

void KeepClip(const CString& path)
{
    CThread([=](std::stop_token) { ForceDeleteFile(path + CString(Mark)); }).Release();
}

CStringArray TakeUnfinishedClips(const CString& now)
{
    CStringArray clips;
    // If the usual folder was away, the clip is in the other one.
    for (const CString& folder : std::set{Places().ClipFolder(), Places().writableFolder + "\\Recordings"})
        for (const CString& name : ListFilesInFolder(folder, "*" + CString(Mark))) {
            if (name >= now) continue;
            const CString path = folder + "\\" + name, clip = path.substr(0, path.size() - Mark.size());
            if (FileExists(clip) && !CanBeReplaced(clip, 0)) continue; // another editor is recording it
            if (GetFileSizeByName(clip) > 0) clips.push_back(clip);
            ForceDeleteFile(path);
        }
    return clips;
}
