// Includes the FFmpeg libraries, and defines owners for their objects and the exception that ends a job.
#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavcodec/bsf.h>
#include <libavdevice/avdevice.h>
#include <libavfilter/avfilter.h>
#include <libavfilter/buffersink.h>
#include <libavfilter/buffersrc.h>
#include <libavformat/avformat.h>
#include <libavutil/avstring.h>
#include <libavutil/avutil.h>
#include <libavutil/channel_layout.h>
#include <libavutil/dict.h>
#include <libavutil/display.h>
#include <libavutil/error.h>
#include <libavutil/eval.h>
#include <libavutil/imgutils.h>
#include <libavutil/intreadwrite.h>
#include <libavutil/mathematics.h>
#include <libavutil/opt.h>
#include <libavutil/parseutils.h>
#include <libavutil/pixdesc.h>
#include <libavutil/samplefmt.h>
#include <libavutil/time.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <exception>
#include <memory>
#include <utility>

#include "framework/text.h"
#include "media/engine/libraries.h"

// Calls the library's release function, which takes the address of the pointer.
template<auto Release>
struct ReleaseByAddress
{
    template<class T>
    void operator()(T* object) const
    {
        Release(&object);
    }
};
template<auto Release>
struct ReleaseByValue
{
    template<class T>
    void operator()(T* object) const
    {
        Release(object);
    }
};

using FramePtr = std::unique_ptr<AVFrame, ReleaseByAddress<av_frame_free>>;
using PacketPtr = std::unique_ptr<AVPacket, ReleaseByAddress<av_packet_free>>;
using InputContextPtr = std::unique_ptr<AVFormatContext, ReleaseByAddress<avformat_close_input>>;
// The context of an output. Whoever opened its AVIOContext also closes it.
using OutputContextPtr = std::unique_ptr<AVFormatContext, ReleaseByValue<avformat_free_context>>;
using CodecContextPtr = std::unique_ptr<AVCodecContext, ReleaseByAddress<avcodec_free_context>>;
using BitstreamFilterPtr = std::unique_ptr<AVBSFContext, ReleaseByAddress<av_bsf_free>>;
using FilterGraphPtr = std::unique_ptr<AVFilterGraph, ReleaseByAddress<avfilter_graph_free>>;
using ScalerPtr = std::unique_ptr<SwsContext, ReleaseByValue<sws_freeContext>>;
using ResamplerPtr = std::unique_ptr<SwrContext, ReleaseByAddress<swr_free>>;

FramePtr NewFrame();
PacketPtr NewPacket();

// Holds options for the libraries, which remove those that they understand. The remaining ones are unknown.
class Dictionary
{
public:
    Dictionary() = default;
    Dictionary(const Dictionary& other) { av_dict_copy(&entries, other.entries, 0); }
    Dictionary(Dictionary&& other) noexcept : entries(std::exchange(other.entries, nullptr)) {}
    Dictionary& operator=(Dictionary other) noexcept
    {
        std::swap(entries, other.entries);
        return *this;
    }
    ~Dictionary() { av_dict_free(&entries); }

    void Set(const CString& key, const CString& value, int flags = 0)
    {
        av_dict_set(&entries, key.c_str(), value.c_str(), flags);
    }
    const char* Get(const char* key, int flags = 0) const
    {
        const AVDictionaryEntry* entry = av_dict_get(entries, key, nullptr, flags);
        return entry ? entry->value : nullptr;
    }
    AVDictionaryEntry* First() const { return av_dict_get(entries, "", nullptr, AV_DICT_IGNORE_SUFFIX); }
    AVDictionaryEntry* Next(const AVDictionaryEntry* entry) const
    {
        return av_dict_get(entries, "", entry, AV_DICT_IGNORE_SUFFIX);
    }
    bool empty() const { return av_dict_count(entries) == 0; }
    AVDictionary** Address() { return &entries; }
    AVDictionary* Handle() const { return entries; }

private:
    AVDictionary* entries = nullptr;
};

// Ends a job. Every public function of the engine catches it and returns its code. It must never pass through
// a callback that the libraries call.
class JobError : public std::exception
{
public:
    JobError(int code, CString message) : code(code < 0 ? code : AVERROR(EINVAL)), message(std::move(message))
    {
    }
    const char* what() const noexcept override { return message.c_str(); }

    int code; // negative
    CString message;
};

// Returns the libraries' description of an error code.
CString ErrorText(int code);
