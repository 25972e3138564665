/*
 * Takes over unfinished clips first, then deletes old sound files and abandoned drafts; only the
 * clips are returned to the caller.
 */
#include "editor/app/leftovers.h"

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/settings.h"
#include "editor/panels/recording/newclips.h"
#include "editor/places.h"
#include "framework/filedraft.h"
#include "recfile/writing/soundpart.h"

CStringArray CollectLeftovers(const CString& now)
{
    CStringArray clips = TakeUnfinishedClips(now);
    const CString temp = Places().TempFolder(),
                  films = ReadProfileString(Places().LogConfigPath(), "Creation", "Saveto");
    // Earlier versions wrote the sound of productions there.
    for (const CString& name : ListFilesInFolder(temp))
        if (SoundPart::IsOwnName(name)) ForceDeleteFile(temp + "\\" + name); // fails for a file in use
    // The folder from TempFolderOr and the film folder from the settings may be empty. Such an
    // entry is skipped, as it names no folder to search.
    for (const CString& folder : {temp, TempFolderOr({}), Places().OutputFolder(), films})
        if (!folder.empty()) DeleteAbandonedDrafts(folder);
    return clips;
}
