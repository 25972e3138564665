/*
 * Builds the comma-separated list once, at the first call, by going through all demuxers and
 * leaving out those whose name matches an entry.
 */
#include "media/engine/input/selfcontained.h"

#include "media/engine/ffmpeg.h"

const CString& SelfContainedFormats()
{
    static const CString list = [] {
        CString names;
        void* state = nullptr;
        while (const AVInputFormat* format = av_demuxer_iterate(&state))
            if (!av_match_name(format->name, "concat,dash,hls,imf,sdp,vobsub"))
                names += (names.empty() ? "" : ",") + CString(format->name);
        return names;
    }();
    return list;
}
