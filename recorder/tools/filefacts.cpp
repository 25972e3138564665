#include "recorder/tools/filefacts.h"

#include "formats/swf.h"
#include "media/framegrabs.h"
#include "media/mediaprobes.h"
#include "recfile/recordinginfo.h"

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
    return facts;
}
