/*
 * Finds the recordings in a folder and makes the texts and thumbnails that describe them.
 * ListRecordingFiles takes the previous list, so that unchanged files needn't be examined again.
 * Functions that would read a file's content first check whether it is only in the cloud, because
 * reading would download it.
 */
#include "recorder/app/list/recordingfiles.h"

#include <algorithm>
#include <map>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/text/time.h"
#include "framework/wide.h"
#include "media/framegrabs.h"
#include "recfile/editing/recordingpassword.h"
#include "recfile/editing/selfplayingexe.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/filefacts.h"

std::vector<ListedFile> ListRecordingFiles(const CString& folder, const std::vector<ListedFile>& known)
{
    // The pointers refer to entries of `known`, which must stay unchanged during this call.
    std::map<CString, const ListedFile*> before;
    for (const ListedFile& file : known) before[file.path] = &file;
    std::vector<ListedFile> files;
    for (const CString& name : ListFilesInFolder(folder)) {
        const CString path = folder + "\\" + name;
        const bool isProgram = HasFormat(path, OutputFormat::Exe);
        WIN32_FILE_ATTRIBUTE_DATA data;
        if (!(FormatOfPath(path) || IsRecordingName(path)) ||
            (!isProgram && WithoutExtension(path).ends_with(".part")) ||
            !GetFileAttributesExW(WidePath(path).c_str(), GetFileExInfoStandard, &data))
            continue;
        // The size comes in two halves of 32 bits. The upper one is widened before the shift, or
        // its bits would be lost: 1 and 0 give 4294967296.
        ListedFile file{path, int64_t(data.nFileSizeHigh) << 32 | data.nFileSizeLow, data.ftLastWriteTime};
        // The same path, size and time count as the same file. Only a new or changed program is
        // opened, and it is left out if it contains no recording.
        if (const auto old = before.find(path); old != before.end() && old->second->bytes == file.bytes &&
                                                CompareFileTime(&old->second->written, &file.written) == 0) {
            // A length that couldn't be read is read again.
            if (old->second->duration != "") file.duration = old->second->duration;
        } else if (isProgram && !IsOnlyInCloud(path) && !LocateRecording(path)) {
            continue;
        }
        files.push_back(std::move(file));
    }
    // Newest first; files with equal times keep their order.
    std::ranges::stable_sort(files, [](const ListedFile& one, const ListedFile& other) {
        return CompareFileTime(&one.written, &other.written) > 0;
    });
    return files;
}

CString BytesText(int64_t bytes)
{
    constexpr double Megabyte = 1 << 20;
    // Kilobytes are rounded up, so a single byte is shown as 1 KB.
    return bytes < Megabyte ? Format("%d KB", int((bytes + 1023) / 1024))
                            : Format("%.1f MB", bytes / Megabyte);
}

CString DateText(const FILETIME& time)
{
    SYSTEMTIME universal, local;
    if (!FileTimeToSystemTime(&time, &universal) ||
        !SystemTimeToTzSpecificLocalTime(nullptr, &universal, &local))
        return {};
    return Format("%d-%02d-%02d %02d:%02d", local.wYear, local.wMonth, local.wDay, local.wHour,
                  local.wMinute);
}

CString DurationText(const CString& path, std::stop_token stop)
{
    if (IsOnlyInCloud(path)) return {};
    const int64_t milliseconds = ReadFileFacts(path, std::move(stop)).milliseconds;
    // Half a second is added for rounding: 61600 ms are passed on as 62100. An unknown length
    // gives an empty text.
    return milliseconds > 0 ? FormatClock(milliseconds + 500) : "";
}

CString DescribeFile(const CString& path, std::stop_token stop)
{
    const CString name = GetFileNameOfPath(path) + "\n";
    if (IsOnlyInCloud(path)) return name + "Not on this computer yet. Play it to download it.";
    // This check comes before that for a password, so that such files get the advice and not just
    // "Encrypted".
    if (IsOnlyHeaderEncrypted(path))
        return name + "Encrypted by an earlier version. Choose \"Encrypt\" to protect the pictures, too.";
    if (CheckRecordingPassword(path) == RecordingError::NeedsPassword) return name + "Encrypted";
    const FileFacts facts = ReadFileFacts(path, std::move(stop));
    if (facts.video.empty()) return name + (facts.audio.empty() ? "" : "Sound without pictures");
    const VideoStreamInfo& video = facts.video.front();
    return name + Format("%d × %d, %.4g frames/s, %s", video.width, video.height, video.frameRate,
                         facts.audio.empty() ? "no sound" : "with sound");
}

ImagePtr ThumbnailOf(const CString& path)
{
    if (IsOnlyInCloud(path)) return nullptr;
    // Tries pictures at the times that FirstVisiblePicture asks for.
    return FirstVisiblePicture([&](int64_t ms) { return GrabFrameAt(path, nullptr, 0, ms); });
}
