/*
 * Fills one FileFacts from either of two probes, chosen by the name: recordings have a probe of
 * their own, and other files go through the media probe. If the file has a Flash header, its
 * duration then replaces the probed one.
 */
#include "recorder/tools/filefacts.h"

#include "formats/swf.h"
#include "framework/resources.h"
#include "media/framegrabs.h"
#include "media/mediaprobes.h"
#include "recfile/recordinginfo.h"
#include "recorder/resource.h"
#include "skin/windows/askwithcancel.h"

FileFacts ReadFileFacts(const CString& path, std::stop_token stop)
{
    FileFacts facts;
    MediaInfo info;
    if (IsRecordingName(path)) {
        ProbeRecordingInfo(path, info, facts.audio, facts.video);
        facts.milliseconds = GetRecordingDuration(path);
    } else {
        ProbeMediaInfo(path, info, facts.audio, facts.video, std::move(stop));
        facts.milliseconds = info.sourceRangeMs;
    }
    // The libraries count the pictures of a movie without regard to their duration.
    if (const SwfHeader movie = ReadSwfHeader(path); movie.frameRate > 0)
        facts.milliseconds = int64_t(movie.frameCount * 1000 / movie.frameRate);
    // For example, 300 pictures at 12 per second last 300 * 1000 / 12 = 25000 milliseconds.
    return facts;
}

std::optional<FileFacts> AskForFileFacts(const CString& path)
{
    // The lambda captures the path by value, so the other thread has its own copy.
    return AskWithCancel(LoadText(IDS_PREPARING), [=] { return ReadFileFacts(path); });
}
