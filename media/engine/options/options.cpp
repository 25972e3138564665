/*
 * Checks and converts the text of options, and picks the library options that suit one stream.
 * FilterCodecOptions resolves specifiers and media prefixes, so that the codec receives plain
 * names. Errors in a specifier, number or time end the job, so callers need no checks of their
 * own.
 */
#include "media/engine/options/options.h"

#include <cmath>

#include "media/engine/log.h"

bool MatchesStream(AVFormatContext* context, AVStream* stream, const CString& specifier)
{
    const int result = avformat_match_stream_specifier(context, stream, specifier.c_str());
    if (result < 0) Fail(result, "Invalid stream specifier: %s.", specifier.c_str());
    return result > 0;
}

Dictionary FilterCodecOptions(const Dictionary& options, AVFormatContext* context, AVStream* stream,
                              AVCodecID id, const AVCodec* codec)
{
    // Only contexts for writing have an output format.
    const bool output = context->oformat;
    int flags = output ? AV_OPT_FLAG_ENCODING_PARAM : AV_OPT_FLAG_DECODING_PARAM;
    if (!codec) codec = output ? avcodec_find_encoder(id) : avcodec_find_decoder(id);
    char prefix = 0;
    switch (stream->codecpar->codec_type) {
    case AVMEDIA_TYPE_VIDEO:
        prefix = 'v';
        flags |= AV_OPT_FLAG_VIDEO_PARAM;
        break;
    case AVMEDIA_TYPE_AUDIO:
        prefix = 'a';
        flags |= AV_OPT_FLAG_AUDIO_PARAM;
        break;
    case AVMEDIA_TYPE_SUBTITLE:
        prefix = 's';
        flags |= AV_OPT_FLAG_SUBTITLE_PARAM;
        break;
    default:
        break;
    }

    const AVClass* common = avcodec_get_class();
    // An option counts only if it has all the flags, so one for audio encoding is unknown to a
    // video stream or a decoder.
    const auto knows = [flags](const AVClass* known, const char* name) {
        return av_opt_find(&known, name, nullptr, flags, AV_OPT_SEARCH_FAKE_OBJ) != nullptr;
    };
    Dictionary result;
    for (auto entry = options.First(); entry; entry = options.Next(entry)) {
        CString key = entry->key;
        // "b:v" is skipped for an audio stream and becomes "b" for a video stream.
        if (const size_t colon = key.find(':'); colon != CString::npos) {
            if (!MatchesStream(context, stream, key.substr(colon + 1))) continue;
            key.resize(colon);
        }
        // If no codec is found, nothing can be checked and the option is kept. Otherwise the full
        // name is tried before the prefix is removed, which turns "ab" into "b" for audio.
        if (!codec || knows(common, key.c_str()) ||
            (codec->priv_class && knows(codec->priv_class, key.c_str())))
            result.Set(key, entry->value);
        else if (key[0] == prefix && knows(common, key.c_str() + 1))
            result.Set(key.substr(1), entry->value);
    }
    return result;
}

// The libraries remove the options they use from a dictionary, so whatever is left was not
// recognised.
void CheckUnusedOptions(const Dictionary& options)
{
    if (const AVDictionaryEntry* left = options.First())
        Fail(AVERROR_OPTION_NOT_FOUND, "Option %s not found.", left->key);
}

double ParseNumber(const CString& name, const CString& text, double minimum, double maximum, bool whole)
{
    char* end = nullptr;
    const double value = av_strtod(text.c_str(), &end);
    // The whole text must be used: "128k" gives 128000, but "128x" fails.
    if (text.empty() || *end)
        Fail(AVERROR(EINVAL), "Expected number for %s but found: %s", name.c_str(), text.c_str());
    // Written as a negation so that NaN, which fails every comparison, is refused too.
    if (!(value >= minimum && value <= maximum))
        Fail(AVERROR(EINVAL), "The value for %s was %s which is not within %f - %f", name.c_str(),
             text.c_str(), minimum, maximum);
    // The suffix is already applied, so "1.5k" counts as whole.
    if (whole && value != std::trunc(value))
        Fail(AVERROR(EINVAL), "Expected int64 for %s but found %s", name.c_str(), text.c_str());
    return value;
}

// Returns microseconds: "00:01:30" gives 90000000 as a duration. A date is counted from 1970.
int64_t ParseTime(const CString& name, const CString& text, bool isDuration)
{
    int64_t time = 0;
    if (av_parse_time(&time, text.c_str(), isDuration) < 0)
        Fail(AVERROR(EINVAL), "Invalid %s specification for %s: %s", isDuration ? "duration" : "date",
             name.c_str(), text.c_str());
    return time;
}
