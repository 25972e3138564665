#include "media/engine/input/mediainput.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <mutex>

#include "media/engine/codecs.h"
#include "media/engine/input/asfpackets.h"
#include "media/engine/input/aviindex.h"
#include "media/engine/input/selfcontained.h"
#include "media/engine/input/soundtimes.h"
#include "media/engine/output/localfile.h"
#ifdef _WIN32
#include "framework/file.h"
#endif

// If a header announces larger pictures, it is damaged.
static constexpr int64_t largestPicture = 1 << 27;
static constexpr int64_t pixelsPerThread = 640'000;

// Returns whether a read has failed, for example because the drive is gone.
static bool HasDiskFailed(const AVFormatContext& file)
{
    return file.pb && file.pb->error < 0 && file.pb->error != AVERROR_EOF;
}

// Lets the libraries read an embedded file.
class MediaInput::EmbeddedReader
{
public:
    explicit EmbeddedReader(EmbeddedFile embedded) : embedded(std::move(embedded))
    {
        constexpr int bufferBytes = 1 << 15;
        auto* const buffer = static_cast<uint8_t*>(av_malloc(bufferBytes));
        if (buffer) context = avio_alloc_context(buffer, bufferBytes, 0, this, Read, nullptr, Seek);
        if (!context) av_free(buffer);
    }
    ~EmbeddedReader()
    {
        if (context) av_freep(&context->buffer); // The libraries may have replaced it.
        avio_context_free(&context);
    }
    EmbeddedReader(const EmbeddedReader&) = delete;

    AVIOContext* Context() const { return context; }
    const CString& Name() const { return embedded.name; }
    // Returns some of its bytes, or nothing if they can't be read. Two files with the same ones are equal.
    CString Sample() const
    {
        constexpr int pieces = 8, pieceBytes = 1024;
        if (embedded.size < pieces * pieceBytes) return {};
        CString bytes(size_t(pieces) * pieceBytes, '\0');
        for (int i = 0; i < pieces; ++i)
            if (!embedded.read((embedded.size - pieceBytes) * i / (pieces - 1),
                               &bytes[size_t(i) * pieceBytes], pieceBytes))
                return {};
        return std::to_string(embedded.size) + bytes;
    }
    void Rewind() { avio_seek(context, 0, SEEK_SET); }

private:
    static int Read(void* reader, uint8_t* buffer, int count)
    {
        auto& [embedded, context, position] = *static_cast<EmbeddedReader*>(reader);
        count = int(std::min<int64_t>(count, embedded.size - position));
        if (count <= 0) return AVERROR_EOF;
        if (!embedded.read(position, buffer, size_t(count))) return AVERROR(EIO);
        position += count;
        return count;
    }
    static int64_t Seek(void* reader, int64_t offset, int whence)
    {
        auto& [embedded, context, position] = *static_cast<EmbeddedReader*>(reader);
        if (whence & AVSEEK_SIZE) return embedded.size;
        const int from = whence & ~AVSEEK_FORCE;
        const int64_t start = from == SEEK_CUR ? position : from == SEEK_END ? embedded.size : 0;
        return position = std::clamp<int64_t>(start + offset, 0, embedded.size);
    }

    EmbeddedFile embedded;
    AVIOContext* context = nullptr;
    int64_t position = 0;
};

MediaInput::MediaInput() = default;
MediaInput::~MediaInput() = default;

int MediaInput::Open(const CString& name, std::stop_token stop)
{
    Close();
    if (InitFFmpegLibraries() != 0) return AVERROR_EXTERNAL;
    embedded.reset();
    path = name;
    stopped = std::move(stop);
    return OpenFile();
}

int MediaInput::Open(EmbeddedFile source, std::stop_token stop)
{
    Close();
    if (InitFFmpegLibraries() != 0) return AVERROR_EXTERNAL;
    embedded = std::make_unique<EmbeddedReader>(std::move(source));
    if (!embedded->Context()) return AVERROR(ENOMEM);
    stopped = std::move(stop);
    return OpenFile();
}

int MediaInput::OpenFile()
{
#ifdef _WIN32
    if (!embedded && !CanBeRead(path)) return AVERROR(ENOENT);
#endif
    AVFormatContext* opened = avformat_alloc_context();
    if (!opened) return AVERROR(ENOMEM);
    opened->interrupt_callback = {
        [](void* token) { return int(static_cast<std::stop_token*>(token)->stop_requested()); }, &stopped};
    if (embedded) {
        embedded->Rewind();
        opened->pb = embedded->Context();
    }
    Dictionary options;
    options.Set("format_whitelist", SelfContainedFormats());
    // Names from projects always mean files, even if they look like a protocol or a device. If opening fails,
    // the library frees the context.
    const CString name = embedded ? embedded->Name() : "file:" + path;
    int result = avformat_open_input(&opened, name.c_str(), nullptr, options.Address());
    if (result < 0) return result;
    file.reset(opened);
    // To find out the format, the libraries also decode pictures.
    std::vector<AVDictionary*> limits(file->nb_streams);
    for (AVDictionary*& limit : limits) av_dict_set_int(&limit, "max_pixels", largestPicture, 0);
    result = avformat_find_stream_info(file.get(), limits.data());
    for (AVDictionary*& limit : limits) av_dict_free(&limit);
    if (result >= 0 && file->nb_streams == 0) result = AVERROR_STREAM_NOT_FOUND;
    if (result < 0) {
        Close();
        return result;
    }
    flashTimes = FlashTimes(*file);
    packet = NewPacket();
    return 0;
}

void MediaInput::Close()
{
    decoder.reset();
    packet.reset();
    file.reset();
    stream = -1;
    atStart = true;
    awaitsKey = awaitsWhole = packetWaits = false;
    showsDamage.reset();
    aviTimes.Clear();
    isCutShort.reset();
    places.clear();
    countsTimes = false;
}

bool MediaInput::HasNoIndex() const
{
    return !strcmp(file->iformat->name, "mp3") || !strcmp(file->iformat->name, "aac");
}

int64_t MediaInput::MeasureDuration()
{
    // A duration that is estimated from the bit rate of the first packets may be thirty times too long.
    if (file->duration > 0 && file->duration_estimation_method != AVFMT_DURATION_FROM_BITRATE)
        return file->duration;
    // Films of browsers don't contain their duration, and reading an hour from a server takes minutes.
    static std::mutex knownLock;
    static std::map<CString, int64_t> known; // by their identities; protected by the lock
    const CString identity = Identity();
    {
        const std::lock_guard held(knownLock);
        if (const auto found = known.find(identity); found != known.end()) return found->second;
    }
    std::map<int, int64_t> ends; // of the streams, in their own time bases
    int64_t end = Start();
    int result = 0;
    while ((result = av_read_frame(file.get(), packet.get())) >= 0) {
        flashTimes.Correct(*packet);
        int64_t& streamEnd = ends[packet->stream_index];
        const int64_t begin = packet->pts == AV_NOPTS_VALUE ? streamEnd : packet->pts;
        streamEnd = std::max(streamEnd, begin + packet->duration);
        end = std::max(
            end, av_rescale_q(streamEnd, file->streams[packet->stream_index]->time_base, AV_TIME_BASE_Q));
        av_packet_unref(packet.get());
    }
    if (result == AVERROR_EXIT) return result;
    // A film that is still being written, or whose disk has failed, is measured again.
    if (!HasDiskFailed(*file) && !identity.empty() && identity == Identity()) {
        const std::lock_guard held(knownLock);
        known[identity] = end - Start();
    }
    return end - Start();
}

bool MediaInput::HasStream(int index, AVMediaType type) const
{
    return file && index >= 0 && index < int(file->nb_streams) &&
           file->streams[index]->codecpar->codec_type == type;
}

int MediaInput::BestStream(AVMediaType type) const
{
    return file ? av_find_best_stream(file.get(), type, -1, -1, nullptr, 0) : AVERROR_STREAM_NOT_FOUND;
}

int MediaInput::ChooseStream(int index)
{
    if (index != stream) readUntil = INT64_MIN;
    if (!file || index < 0 || index >= int(file->nb_streams)) return AVERROR_STREAM_NOT_FOUND;
    if (index == stream && decoder) return 0;
    const AVStream& chosen = *file->streams[index];
    const AVCodec* codec = avcodec_find_decoder(chosen.codecpar->codec_id);
    if (!codec) return AVERROR_DECODER_NOT_FOUND;
    CodecContextPtr context(avcodec_alloc_context3(codec));
    if (!context) return AVERROR(ENOMEM);
    int result = avcodec_parameters_to_context(context.get(), chosen.codecpar);
    if (result < 0) return result;
    context->pkt_timebase = chosen.time_base;
    context->max_pixels = largestPicture;
    // Without this, pictures would be missing at the end of the file after a seek to a place near the end.
    context->flags |= AV_CODEC_FLAG_OUTPUT_CORRUPT;
    SetThreads(*context);
    // Each thread delays the first picture by another one, and small pictures need few threads.
    const int64_t pixels = int64_t(context->width) * context->height;
    if (context->thread_count > 0)
        context->thread_count = int(std::min<int64_t>(context->thread_count, 1 + pixels / pixelsPerThread));
    result = avcodec_open2(context.get(), codec, nullptr);
    if (result < 0) return result;

    const bool another = stream >= 0;
    decoder = std::move(context);
    sentUntil = INT64_MIN;
    stream = index;
    aviTimes = AviTimes(*file, chosen);
    for (unsigned i = 0; i < file->nb_streams; ++i)
        file->streams[i]->discard = int(i) == index ? AVDISCARD_DEFAULT : AVDISCARD_ALL;
    return another ? SeekBefore(INT64_MIN) : 0;
}

int64_t MediaInput::DecoderBytes() const
{
    if (!decoder) return 0;
    constexpr int references = 4; // most films need fewer
    const int threads = decoder->active_thread_type == FF_THREAD_FRAME ? decoder->thread_count : 1;
    const int picture = av_image_get_buffer_size(decoder->pix_fmt, decoder->width, decoder->height, 32);
    return int64_t(std::max(picture, 0)) * (threads + references);
}

// Reads the next packet of the selected stream into `packet`.
int MediaInput::ReadPacket()
{
    if (packetWaits) {
        packetWaits = false;
        return 0;
    }
    for (int tries = 0;;) {
        av_packet_unref(packet.get());
        const int result = ReadFilledPacket(*file, *packet);
        if (result == AVERROR(EAGAIN) && ++tries < 100) {
            av_usleep(10000);
            continue;
        }
        readFailed = result < 0;
        if (result < 0) return result;
        if (packet->stream_index != stream) continue;
        flashTimes.Correct(*packet);
        if (HasNoIndex()) FollowTimes();
        if (const int64_t time = std::max(packet->pts, packet->dts); time != AV_NOPTS_VALUE) {
            readUntil = std::max(readUntil, av_sat_add64(time, packet->duration));
            sentUntil = std::max(sentUntil, time);
        }
        if (awaitsKey && !(packet->flags & AV_PKT_FLAG_KEY)) continue;
        awaitsKey = false;
        return 0;
    }
}

void MediaInput::FollowTimes()
{
    if (countsTimes) packet->pts = packet->dts = nextTime;
    if (packet->pts == AV_NOPTS_VALUE) return;
    nextTime = packet->pts + packet->duration;
    const int64_t second = av_rescale_q(1, {1, 1}, Stream().time_base);
    if (packet->pos >= 0 && (places.empty() || packet->pts >= places.back().time + second))
        places.push_back({packet->pts, packet->pos});
}

int MediaInput::SendPacket()
{
    // At the end, an empty packet makes the decoder return its remaining frames.
    if (ReadPacket() < 0) return avcodec_send_packet(decoder.get(), nullptr);
    aviTimes.Add(*packet);
    return avcodec_send_packet(decoder.get(), packet.get());
}

std::vector<int64_t> MediaInput::ReadTimes(int most)
{
    std::vector<int64_t> times;
    while (most-- > 0 && ReadPacket() >= 0)
        if (packet->pts != AV_NOPTS_VALUE) times.push_back(packet->pts);
    std::ranges::sort(times);
    return times;
}

bool MediaInput::IsCutShortBefore(int64_t time) const
{
    if (!file || stream < 0 || !readFailed) return false;
    if (HasDiskFailed(*file)) return true;
    if (readUntil == INT64_MIN) return false;
    if (file->duration_estimation_method == AVFMT_DURATION_FROM_BITRATE) return false; // only an estimate
    const AVStream& own = Stream();
    const int64_t end = av_sat_sub64(av_rescale_q(readUntil, own.time_base, AV_TIME_BASE_Q), Start());
    if (end >= time) return false;
    const std::string_view format = file->iformat->name;
    // WMV files only state the duration of the whole film, and a stream may end earlier.
    if (format == "asf") return IsFileCutShort(IsCutShortAsf);
    int64_t announced = 0;
    if (own.duration != AV_NOPTS_VALUE)
        announced = av_rescale_q(own.duration, own.time_base, AV_TIME_BASE_Q);
    else if (const AVDictionaryEntry* tag = av_dict_get(own.metadata, "DURATION", nullptr, 0))
        av_parse_time(&announced, tag->value, 1);
    if (end >= announced - AV_TIME_BASE) return false;
    // AVI files may end with repetitions of a picture, which have no data.
    return format != "avi" || IsFileCutShort(IsCutShortAvi);
}

bool MediaInput::IsFileCutShort(bool (*check)(const std::filesystem::path& path)) const
{
    if (embedded) return false; // Whoever reads it notices missing bytes.
    if (!isCutShort) isCutShort = check(LocalPath(path));
    return *isCutShort;
}

int MediaInput::ReadFrame(AVFrame& frame)
{
    if (!decoder) return AVERROR_STREAM_NOT_FOUND;
    bool hasLost = false;
    for (int damaged = 0; damaged < 10000;) {
        const int result = avcodec_receive_frame(decoder.get(), &frame);
        if (result == AVERROR_EOF) return result;
        if (result == AVERROR(EAGAIN)) {
            const int sent = SendPacket();
            if (sent == AVERROR(ENOMEM)) return sent;
            hasLost |= sent < 0;
            continue;
        }
        if (result < 0) {
            hasLost = true;
            ++damaged;
            continue;
        }
        aviTimes.Correct(frame, *decoder);
        if (!awaitsWhole || !(frame.flags & AV_FRAME_FLAG_CORRUPT)) {
            awaitsWhole = false;
            NoteDamage(frame, hasLost);
            return 0;
        }
    }
    return AVERROR_INVALIDDATA;
}

// Sets the frame's decode_error_flags. `isAfterLoss` says that a packet before it could not be decoded.
void MediaInput::NoteDamage(AVFrame& frame, bool isAfterLoss)
{
    // After a seek, missing reference pictures and unusable first packets are normal.
    const bool isHarmed = frame.decode_error_flags & ~FF_DECODE_ERROR_MISSING_REFERENCE;
    const bool isFirst = !showsDamage, buildsOnDamage = !isFirst && *showsDamage && !frame.key_frame;
    showsDamage = isHarmed || (isAfterLoss && !isFirst) || buildsOnDamage;
    frame.decode_error_flags = *showsDamage;
}

int MediaInput::SeekBefore(int64_t time)
{
    if (!decoder) return AVERROR_STREAM_NOT_FOUND;
    if (!places.empty()) return SeekToPlace(time);
    const int64_t first = Stream().start_time == AV_NOPTS_VALUE ? 0 : Stream().start_time;
    atStart = time <= first;
    if (!atStart) ListSoundNear(time);
    // The first packet may be earlier than the first picture.
    const int64_t early = first - av_rescale_q(10, {1, 1}, Stream().time_base);
    int result = av_seek_frame(file.get(), stream, atStart ? early : time, AVSEEK_FLAG_BACKWARD);
    // The index of an MP3 file starts at 0, some frames before the first sample.
    if (result < 0 && atStart && first > 0)
        result = av_seek_frame(file.get(), stream, 0, AVSEEK_FLAG_BACKWARD);
    if (result < 0 && atStart) result = av_seek_frame(file.get(), stream, first, AVSEEK_FLAG_BACKWARD);
    if (result < 0) {
        // If seeking isn't possible, reads the file again from its start.
        const int chosen = stream;
        Close();
        result = OpenFile();
        return result < 0 ? result : ChooseStream(chosen);
    }
    avcodec_flush_buffers(decoder.get());
    sentUntil = INT64_MIN;
    aviTimes.Clear();
    packetWaits = false;
    awaitsKey = awaitsWhole = !atStart;
    showsDamage.reset();
    return 0;
}

// Matroska and Flash films usually list only the places of their pictures. To seek by a sound, the libraries
// list its packets by reading everything before it. This lets them start near the pictures of that time.
void MediaInput::ListSoundNear(int64_t time)
{
    const std::string_view format = file->iformat->name;
    const int video = BestStream(AVMEDIA_TYPE_VIDEO);
    AVStream& sound = *file->streams[stream];
    if ((format != "matroska,webm" && format != "flv") || video < 0 ||
        sound.codecpar->codec_type != AVMEDIA_TYPE_AUDIO)
        return;
    AVStream& pictures = *file->streams[video];
    // The list of a Matroska film is only read when the libraries seek for the first time.
    av_seek_frame(file.get(), stream, 0, AVSEEK_FLAG_BACKWARD);
    // Sound may be stored a little before its pictures.
    const int64_t early =
        av_rescale_q(time, sound.time_base, pictures.time_base) - av_rescale_q(1, {1, 1}, pictures.time_base);
    // To find out what follows the last entry, the libraries would read the rest of the file.
    const int shown = std::min(av_index_search_timestamp(&pictures, early, AVSEEK_FLAG_BACKWARD),
                               avformat_index_get_entries_count(&pictures) - 2);
    const int heard = av_index_search_timestamp(&sound, time, AVSEEK_FLAG_BACKWARD);
    // Without an entry for the start of the sound, the libraries would later take this place for it.
    if (shown < 0 || heard < 0) return;
    const int64_t picture = avformat_index_get_entry(&pictures, shown)->timestamp;
    const int64_t known = avformat_index_get_entry(&sound, heard)->timestamp;
    const bool isKnown = av_compare_ts(known, sound.time_base, picture, pictures.time_base) >= 0;
    const int result =
        av_seek_frame(file.get(), isKnown ? stream : video, isKnown ? known : picture, AVSEEK_FLAG_BACKWARD);
    while (result >= 0 && ReadPacket() >= 0 && (packet->pts == AV_NOPTS_VALUE || packet->pts <= time))
        continue;
}

// Once a position was used, the library's own seeking returns wrong times.
int MediaInput::SeekToPlace(int64_t time)
{
    const auto later = std::ranges::upper_bound(places, time, {}, &Place::time);
    const Place& place = later == places.begin() ? *later : later[-1];
    const int result = av_seek_frame(file.get(), -1, place.position, AVSEEK_FLAG_BYTE);
    if (result < 0) return result;
    avcodec_flush_buffers(decoder.get());
    sentUntil = INT64_MIN;
    packetWaits = awaitsKey = awaitsWhole = false;
    atStart = later == places.begin();
    countsTimes = true;
    nextTime = place.time;
    return 0;
}

// Returns a text that is different for another or a changed file, or an empty one if that isn't known.
CString MediaInput::Identity() const
{
    if (embedded) return embedded->Sample();
    std::error_code error;
    const std::filesystem::path local = LocalPath(path);
    const auto bytes = std::filesystem::file_size(local, error);
    const auto written = std::filesystem::last_write_time(local, error).time_since_epoch().count();
    return error ? CString() : path + "|" + std::to_string(bytes) + "|" + std::to_string(written);
}

int MediaInput::SkipTo(int64_t time)
{
    // Each "Play" opens the sound again. In the middle of a recording of hours, that would read half of it.
    struct Known
    {
        CString identity;
        std::vector<Place> places;
    };
    constexpr size_t mostKnown = 20, fewPlaces = 60; // one for each second
    static std::mutex knownLock;
    static std::vector<Known> known; // protected by the lock; ends with the newest
    const bool isFar = time > av_rescale_q(fewPlaces, {1, 1}, Stream().time_base);
    const CString identity = isFar && places.size() < fewPlaces ? Identity() : CString();
    if (!identity.empty()) {
        const std::lock_guard held(knownLock);
        const auto same = std::ranges::find(known, identity, &Known::identity);
        if (same != known.end()) places = same->places;
    }
    const size_t before = places.size();
    const auto remember = [&] {
        if (identity.empty() || places.size() < before + fewPlaces) return;
        const std::lock_guard held(knownLock);
        std::erase_if(known, [&](const Known& other) { return other.identity == identity; });
        if (known.size() >= mostKnown) known.erase(known.begin());
        known.push_back({identity, places});
    };
    if (const int result = SeekBefore(places.empty() ? INT64_MIN : time); result < 0) return result;
    for (;;) {
        const int result = ReadPacket();
        if (result < 0) return result;
        if (packet->pts != AV_NOPTS_VALUE && packet->pts + packet->duration <= time) continue;
        packetWaits = true;
        remember();
        return 0;
    }
}
