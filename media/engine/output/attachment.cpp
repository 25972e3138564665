/*
 * Stores the whole content of an attachment in the extradata of its stream while the output is set
 * up. One constructor reads it from a file, the other copies the parameters of an input stream.
 * Both mark the stream as ended at once, because no packets will follow.
 */
#include "media/engine/output/attachment.h"

#include "media/engine/log.h"
#include "media/engine/output/outputfile.h"

namespace {

struct InputCloser
{
    void operator()(AVIOContext* context) const { avio_closep(&context); }
};

// 1 GiB. This leaves room for the padding and fits into the int of extradata_size.
constexpr int64_t largest = 1 << 30;

} // namespace

Attachment::Attachment(OutputFile& file, AVStream* stream, const FileOptions& options, const CString& name)
    : OutputStream(file, stream, options), origin("File " + name)
{
    AVIOContext* opened = nullptr;
    int result = avio_open2(&opened, name.c_str(), AVIO_FLAG_READ, &file.settings.interrupt, nullptr);
    if (result < 0) Fail(result, "Could not open attachment file %s.", name.c_str());
    const std::unique_ptr<AVIOContext, InputCloser> input(opened);
    const int64_t size = avio_size(opened);
    // A source that can't tell its size gives a negative number. An empty file is refused too.
    if (size <= 0) Fail(AVERROR(EINVAL), "Could not get size of the attachment %s.", name.c_str());
    AVCodecParameters& parameters = *stream->codecpar;
    // Above the limit nothing is allocated, so the null check below reports both cases. The zeroed
    // padding is there for readers of libavcodec that look past the end.
    if (size <= largest)
        parameters.extradata = static_cast<uint8_t*>(av_mallocz(size + AV_INPUT_BUFFER_PADDING_SIZE));
    if (!parameters.extradata)
        Fail(AVERROR(ENOMEM), "Attachment %s too large to fit into memory.", name.c_str());
    parameters.extradata_size = static_cast<int>(size);
    result = avio_read(opened, parameters.extradata, parameters.extradata_size);
    // A short read is an error as well, although its result isn't negative.
    if (result != size) FailFor(name, result < 0 ? result : AVERROR(EIO));
    // Without a separator, npos + 1 wraps to 0 and the whole name is kept. "fonts/a.ttf" becomes
    // "a.ttf".
    const CString ownName = name.substr(name.find_last_of("/\\") + 1);
    av_dict_set(&stream->metadata, "filename", ownName.c_str(), AV_DICT_DONT_OVERWRITE);
    hasEnded = true;
}

Attachment::Attachment(OutputFile& file, AVStream* stream, const FileOptions& options,
                       const InputStream& source)
    : OutputStream(file, stream, options), origin("Stream " + source.Name()), conversion(" (copy)")
{
    // This copies the extradata too, and with it the content of the attachment.
    const int result = avcodec_parameters_copy(stream->codecpar, source.stream->codecpar);
    if (result < 0) FailFor(file.name, result);
    // Outputs don't copy metadata from inputs, but an attachment needs its name.
    for (const char* key : {"filename", "mimetype"})
        if (const AVDictionaryEntry* tag = av_dict_get(source.stream->metadata, key, nullptr, 0))
            av_dict_set(&stream->metadata, key, tag->value, 0);
    hasEnded = true;
}
