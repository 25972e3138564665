#include "recorder/tools/filefacts.h"

#include "media/framegrabs.h"
#include "media/mediaprobes.h"
#include "recfile/recordinginfo.h"

FileFacts ReadFileFacts(const CString& path)
{
    FileFacts facts;
    MediaInfo info;
    if (IsRecordingName(path)) {
        ProbeRecordingInfo(path, info, facts.audio, facts.video);
        facts.milliseconds = GetRecordingDuration(path);
    } else {
        ProbeMediaInfo(path, info, facts.audio, facts.video);
        facts.milliseconds = info.sourceRangeMs;
    }
    return facts;
}
