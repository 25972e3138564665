/*
 * Finds out why a file could not be written and throws that as a message for the user. The cause
 * is worked out afterwards, from the error noted earlier and from the folder, disk and file as
 * they are now. The first test that fits decides, and a missing folder comes before all others.
 */
#include "editor/render/export/exportwriter.h"

#include "common/files/drives.h"
#include "common/files/paths.h"
#include "editor/render/sound/soundmixer.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "framework/writefault.h"

static constexpr char InUse[] = "it is read-only, or in use by another program.";

// Returns an empty text if the cause is unknown.
static CString DescribeCause(DWORD error)
{
    const CString line = DescribeWriteError(error);
    // Drops the first character, because the text continues a sentence here.
    return line.empty() ? line : line.substr(1);
}

// The disk or the network may have been disconnected during the work.
static CString CauseOfMissingFolder(const CString& folder, DWORD error)
{
    const bool hasLetter = folder.size() > 1 && folder[1] == ':';
    if (hasLetter && IsDriveOfType(folder, DRIVE_NO_ROOT_DIR)) return "its disk is not connected.";
    // These two errors only repeat that the folder is missing, while another one can tell why.
    const bool isLost = error != ERROR_PATH_NOT_FOUND && error != ERROR_FILE_NOT_FOUND;
    const CString cause = isLost ? DescribeCause(error) : CString();
    return cause.empty() ? "its folder does not exist." : cause;
}

void FailToWrite(const CString& path, const CString& detail)
{
    const DWORD error = TakeWriteError();
    const CString known = DescribeCause(error);
    const CString kept = TakeKeptFiles();
    const CString folder = GetFolderOfPath(path);
    ULARGE_INTEGER room{};
    CString cause = detail.empty() ? "the disk is full, or the folder may not be written to." : detail;
    // Asks for the room this user may fill, so a quota counts as well. Less than 1 MB, or
    // 1,048,576 bytes, is treated as a full disk below.
    const bool knowsRoom = GetDiskFreeSpaceExW(WidePath(folder + "\\").c_str(), &room, nullptr, nullptr);
    if (!knowsRoom && !IsFolder(folder))
        cause = CauseOfMissingFolder(folder, error);
    else if (!kept.empty())
        cause = known;
    else if (error == FileIsTooLarge)
        cause = "a file on this disk can have at most 4 GB. Please choose another disk.";
    else if (error == ERROR_DISK_FULL || error == ERROR_HANDLE_DISK_FULL ||
             (knowsRoom && room.QuadPart < 1 << 20))
        cause = "the disk is full.";
    else if (FileExists(path) && !CanBeReplaced(path))
        cause = InUse;
    else if (!known.empty() && (detail.empty() || error == ERROR_FILE_NOT_FOUND || error == VirusWasFound))
        cause = known;
    // The flag tells ExportedRecording::Deliver that it need not keep the recording again.
    throw ExportFailure{"The file \"" + path + "\" could not be written: " + cause + kept, !kept.empty()};
}

bool HasPictures(const ProjectContent& content)
{
    return HasClips(content.sequence, TrackType::Video) || !content.callouts.empty() ||
           !content.captions.empty();
}
