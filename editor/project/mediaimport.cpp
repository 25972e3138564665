/*
 * Turns a media file into timeline items: a decoded picture gives one, and the probed streams of a
 * film or recording give up to one each. BuildItemsFromMedia first makes the path short enough to
 * be stored, and everything after it works with that path. Failures show as an empty list, and
 * streams without a usable length are dropped at the end.
 */
#include "editor/project/mediaimport.h"

#include "common/drawing/images.h"
#include "common/files/mediatypes.h"
#include "common/files/paths.h"
#include "editor/project/files/sourcemark.h"
#include "framework/wide.h"
#include "media/framegrabs.h"
#include "media/mediaprobes.h"
#include "media/repeatedsounds.h"
#include "recfile/editing/recordingpassword.h"
#include "recfile/recordinginfo.h"
#include "recfile/stored/segments.h"

namespace {

TimelineItem ItemOf(ItemKind kind, const CString& path, double lengthMs)
{
    // A length that is negative, not a number or too large becomes 0, and BuildStreamItems drops
    // such items. That covers a recording with a frame rate of 0, whose division gives infinity.
    const int64_t length = lengthMs > 0 && lengthMs < 5e9 ? int64_t(lengthMs) : 0;
    return {.itemKind = kind,
            .sourcePath = path,
            .fromRecording = IsRecordingName(path),
            .lengthMs = length,
            .sourceRangeMs = length};
}

std::vector<TimelineItem> BuildStreamItems(const CString& path, std::stop_token stop)
{
    const bool recording = IsRecordingName(path);
    MediaInfo info;
    std::vector<AudioStreamInfo> sounds;
    std::vector<VideoStreamInfo> videos;
    if (recording) {
        ProbeRecordingInfo(path, info, sounds, videos);
        // Without pictures, the sound of a recording isn't used either.
        if (videos.empty() || videos.front().frameCount <= 0) return {};
        videos.resize(1); // Nothing writes or shows others.
    } else {
        ProbeMediaInfo(path, info, sounds, videos, stop);
        MarkRepeatedSounds(path, info.lengthMs, sounds, std::move(stop));
    }

    std::vector<TimelineItem> items;
    for (const VideoStreamInfo& video : videos) {
        // A picture in a format such as WebP is a film with a single picture and without a frame rate.
        const bool isStill =
            !recording && video.frameRate > 0 && double(info.sourceRangeMs) * video.frameRate <= 1000;
        // A range of at most one frame counts as a still: 40 ms at 25 frames per second gives
        // 1000, the limit, while 80 ms gives 2000 and stays a film. Recordings take their length
        // from the frames, so 300 at 15 per second last 20000 ms.
        const double length = recording ? video.frameCount * 1000.0 / video.frameRate
                              : isStill ? double(PictureLengthMs)
                                        : double(info.sourceRangeMs);
        items.push_back(ItemOf(ItemKind::Video, path, length));
        items.back().videoInfo = video;
        if (isStill) items.back().videoInfo.frameRate = 0;
    }
    for (const AudioStreamInfo& sound : sounds) {
        if (sound.isAlternative) continue;
        items.push_back(
            ItemOf(ItemKind::Audio, path, recording ? sound.duration * 1000.0 : double(info.sourceRangeMs)));
        items.back().audioInfo = sound;
        if (recording) items.back().audioInfo.isSpeech = !IsMusic(sound);
    }
    std::erase_if(items, [](const TimelineItem& item) { return item.lengthMs == 0; });
    return items;
}

std::vector<TimelineItem> BuildPictureItem(const CString& path)
{
    const ImagePtr picture = LoadImageFromFile(path);
    if (!picture) return {};
    TimelineItem item = ItemOf(ItemKind::Picture, path, PictureLengthMs);
    item.videoInfo.width = picture->GetWidth();
    item.videoInfo.height = picture->GetHeight();
    return {item};
}

} // namespace

ItemKind ClassifyMediaFile(std::string_view path)
{
    if (HasTypeOf(path, SoundTypes)) return ItemKind::Audio;
    if (HasTypeOf(path, PictureTypes)) return ItemKind::Picture;
    return ItemKind::Video;
}

// Returns the path with the other kind of names, or the path itself if there is no such file.
static CString Renamed(const CString& path, DWORD(WINAPI* rename)(const wchar_t*, wchar_t*, DWORD))
{
    const std::wstring wide = WidePath(path);
    // The first call returns the size with the final null, the second the length without it, so
    // the resize cuts the null off. Both return 0 on failure, which leads to the unchanged path
    // below.
    std::wstring found(rename(wide.c_str(), nullptr, 0), L'\0');
    found.resize(rename(wide.c_str(), found.data(), DWORD(found.size())));
    CString result = Narrow(found);
    // The longer prefix is tested first, because it also starts with the shorter one.
    // \\?\UNC\server\share becomes \\server\share.
    if (result.starts_with("\\\\?\\UNC\\"))
        result.replace(0, 8, "\\\\");
    else if (result.starts_with("\\\\?\\"))
        result.erase(0, 4);
    return result.empty() ? path : result;
}

CString StorablePath(const CString& path)
{
    if (path.size() <= TimelineItem::LongestPath) return path;
    const auto shorten = [](const CString& original) { return Renamed(original, GetShortPathNameW); };
    // The name of the file is shown to the user, so the names of its folders are shortened first.
    const CString withName = shorten(GetFolderOfPath(path)) + "\\" + GetFileNameOfPath(path);
    return withName.size() <= TimelineItem::LongestPath ? withName : shorten(path);
}

CString PathWithLongNames(const CString& stored)
{
    // Generated short names contain a tilde, so other paths need no look at the disk.
    return stored.find('~') == CString::npos ? stored : Renamed(stored, GetLongPathNameW);
}

bool IsEncryptedRecording(const CString& path)
{
    return IsRecordingName(path) && CheckRecordingPassword(path) == RecordingError::NeedsPassword;
}

std::vector<TimelineItem> BuildItemsFromMedia(const CString& original, std::stop_token stop)
{
    const CString path = StorablePath(original);
    // Short names may not exist, so the path can still be too long.
    if (path.size() > TimelineItem::LongestPath) return {};
    std::vector<TimelineItem> items = ClassifyMediaFile(path) == ItemKind::Picture
                                          ? BuildPictureItem(path)
                                          : BuildStreamItems(path, std::move(stop));
    // Read once, so that all items of a file carry the same mark.
    const SourceMark mark = items.empty() ? SourceMark() : ReadSourceMark(path);
    for (TimelineItem& item : items) item.sourceMark = mark;
    return items;
}
