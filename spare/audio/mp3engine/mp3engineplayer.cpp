/*
 * Drives the decoder over files or over pieces from the caller, and shapes the sound of each frame
 * on its way to the output module. PlayPlaylist encloses its calls of PlayFile in Begin and
 * Finish, while a caller with pieces makes these two calls itself. The driver calls Input, Header,
 * Filter, Output and Error, whose Flow values steer it. The data in file starts anew with each
 * entry, total runs on through the whole list, and control tells the playlist loop where to go
 * next.
 */
#include "spare/audio/mp3engine/mp3engineplayer.h"

#include <algorithm>
#include <cmath>
#include <random>
#include <utility>

#include "spare/audio/mp3engine/consolekeys.h"
#include "spare/audio/mp3engine/samefile.h"
#include "spare/audio/mp3engine/standardstream.h"

namespace {

constexpr size_t bufferBytes = 40000;
constexpr int usualRate = 44100;

bool IsReadable(const CString& entry)
{
    std::error_code ignored;
    // Trying a pipe would take its first bytes.
    if (entry == "-" || std::filesystem::is_other(LocalPath(entry), ignored)) return true;
    const FilePtr file = OpenForReading(entry);
    // An empty file passes, because EOF without an error is enough. Opening alone wouldn't do,
    // since some systems open a directory and fail only when it is read.
    return file && (std::fgetc(file.get()) != EOF || !std::ferror(file.get()));
}

} // namespace

void Mp3EnginePlayer::Count::Add(Mp3Frame frame)
{
    ++frames;
    // Dividing first loses nothing, as EngineSecond is a multiple of the sample rates of MP3. A
    // frame of 1152 samples at 44100 Hz adds 8000 * 1152 = 9216000 units, about 26 ms.
    time += EngineSecond / frame.SampleRate() * frame.Samples();
}

Mp3EnginePlayer::Mp3EnginePlayer(Mp3EngineOptions chosen, Mode mode) : options(std::move(chosen)), mode(mode)
{
}

double Mp3EnginePlayer::SetGain()
{
    const double decibels = options.TotalDecibels();
    // Decibels of an amplitude, hence 20: -6 dB gives a factor of about 0.5.
    gain = std::pow(10, decibels / 20);
    return decibels;
}

int Mp3EnginePlayer::Begin()
{
    if (const CString& name = options.ancillaryPath; !name.empty()) {
        if (name == options.outputPath) return -1;
        ancillary = name == "-" ? TakeStandardStream(stdout) : OpenForWriting(name);
        if (!ancillary) return -1;
    }
    // Pieces don't pass through PlayFile, so their gain is set here.
    SetGain();
    if (!output) return 0;
    return output->Init(options.outputPath) && PlaySilence() ? 0 : -1;
}

int Mp3EnginePlayer::Finish()
{
    // The last frame of the last piece may have waited for another one.
    if (driver.input && Feed({}, true) < 0) return -1;
    if (ancillary) {
        constexpr uint8_t zero = 0;
        // Above 1, bits of an unfinished byte are waiting behind the marker. Zeros follow until
        // the byte is written and the marker is back at 1. The waiting bits 101 take five zeros
        // and become 0xA0.
        while (ancillaryBits > 1)
            if (!WriteAncillary({{&zero, 1}, 7})) return -1;
        ancillary.reset();
    }
    return !output || output->Finish() ? 0 : -1;
}

// Plays silence if the start lies before the beginning of the file.
bool Mp3EnginePlayer::PlaySilence()
{
    if (!options.hasStart || options.start >= 0) return true;
    // No frame has been read yet, so a usual format is assumed. Output configures the module again
    // if the sound differs.
    if (!Configure(2, usualRate)) return false;
    // The time counts up from the negative start, so the file itself begins at 0.
    total.time = options.start;
    // A tenth of a second, so keys are handled about ten times per second during the silence.
    const std::vector<int32_t> zeros(size_t(given.sampleRate / 10));
    while (total.time < 0 && control == Continue) {
        const EngineTime sampleTime = EngineSecond / given.sampleRate;
        // Rounds the remaining samples up, so that even a part of a sample gives a count of 1 and
        // the loop ends.
        const size_t count = std::min(zeros.size(), size_t((sampleTime - 1 - total.time) / sampleTime));
        const std::span<const int32_t> piece = std::span(zeros).first(count);
        if (!output->Play({{piece, given.channels == 1 ? std::span<const int32_t>() : piece}, false},
                          file.loudness))
            return false;
        // The last piece may reach past 0 because of the rounding.
        total.time = std::min<EngineTime>(0, total.time + EngineTime(count) * sampleTime);
        if (HandleKeys() == Flow::Break) return false;
    }
    return true;
}

int Mp3EnginePlayer::PlayPlaylist(CStringArray entries)
{
    // Begin would empty such an entry before it is read. A single one rejects the whole list.
    const auto isOverwritten = [&](const CString& entry) {
        return IsSameLocalFile(entry, options.ancillaryPath) ||
               (output && output->WritesFile() && IsSameLocalFile(entry, options.outputPath));
    };
    if (std::ranges::any_of(entries, isOverwritten)) return -1;
    // Begin empties the files that it writes.
    if (!openInput && std::ranges::none_of(entries, IsReadable)) return -1;
    if (Begin() < 0) return -1;
    showsPaths = entries.size() > 1 && options.verbosity >= 0;
    std::mt19937 random(std::random_device{}());
    int result = 0;
    // Entries that fail are removed below, so even an endless repetition ends when none is left.
    for (int round = 0; !entries.empty() && control != Quit && (options.repeat < 0 || round < options.repeat);
         ++round) {
        if (options.shuffles) std::ranges::shuffle(entries, random);
        for (size_t index = 0; index < entries.size() && control != Quit;) {
            control = Continue;
            if (PlayFile(entries[index]) < 0) {
                // The next entry moves to this index, so the index stays.
                entries.erase(entries.begin() + ptrdiff_t(index));
                result = -1;
                continue;
            }
            // The stop time is compared with the total of all files, so passing it ends the whole
            // list.
            if (HasPassedStop()) control = Quit;
            // There is no entry before the first, and index - 1 would wrap around. Leaving the
            // loop begins the next round, if there is one.
            if (control == Previous && index == 0) break;
            index = control == Previous ? index - 1 : control == Again ? index : index + 1;
        }
    }
    return Finish() < 0 ? -1 : result;
}

int Mp3EnginePlayer::PlayFile(const CString& name)
{
    path = name;
    file = {};
    if (!OpenInput(name)) return -1;
    if (showsPaths) console.ShowStatus(">> " + name + "\n");
    // An adjustment from the previous file must not carry over to this one.
    if (!options.ignoresVolumeTags || options.usesReplayGain) options.volumeAdjustment = 0;
    if (readsTags) ReadFileTags();
    // Follows the tags, because the gain is calculated from options that they can change.
    SetGain();
    const int result = DecodeFile();
    input.reset();
    if (result == 0 && mode == Play && options.verbosity >= 0 && !options.showsTagsOnly) ShowSummary();
    return result;
}

bool Mp3EnginePlayer::OpenInput(const CString& name)
{
    // Moving the file out leaves openInput null, so later entries and rounds are opened by their
    // names.
    if (openInput)
        input = std::move(openInput);
    else if (name != "-")
        input = OpenForReading(name);
    else if (!HasConsole())
        input = TakeStandardStream(stdin);
    return input != nullptr;
}

int Mp3EnginePlayer::DecodeFile()
{
    DecoderDriver decoder;
    decoder.input = [this](MpegStream& stream) { return Input(stream); };
    decoder.header = [this](Mp3Frame frame) { return Header(frame); };
    decoder.filter = [this](MpegFrame& frame) { return Filter(frame); };
    decoder.error = [this](MpegStream& stream, MpegFrame& frame) { return Error(stream, frame); };
    // Output uses the module without a check, so it is only connected if there is one.
    if (output) decoder.output = [this](MpegFrame& frame) { return Output(frame); };
    if (mode == FindOffset) {
        // Set only after the file has been opened, so -1 still stands for a file that couldn't be.
        byteOffset = 0;
        decoder.countBytes = [this](size_t bytes) { byteOffset += int64_t(bytes); };
    }
    if (mode == ScanHeaders) decoder.skip = [](const MpegStream&) {};
    decoder.readsAncillary = ancillary != nullptr;
    decoder.endsAtFirstFrame = mode == CopyTags;
    decoder.halvesRate = options.halvesRate;
    decoder.ignoresCrc = options.ignoresCrc;
    return decoder.Run();
}

int Mp3EnginePlayer::PlayPiece(std::span<const uint8_t> piece)
{
    return Feed(piece, false);
}

int Mp3EnginePlayer::Feed(std::span<const uint8_t> piece, bool isLast)
{
    driver.readsAncillary = ancillary != nullptr;
    // Refers to the parameters of this call, so it is set anew each time and must not be used
    // after Feed returns.
    driver.input = [&](MpegStream& stream) {
        // Keeps only the unread end of the buffer, such as the beginning of a frame that was split
        // between two pieces. If 3 of 10 bytes are unread, the first 7 go.
        buffer.erase(buffer.begin(), buffer.end() - std::ssize(stream.Rest()));
        buffer.insert(buffer.end(), piece.begin(), piece.end());
        // Comes after the insertion, which may move the bytes to other memory.
        stream.SetBuffer(buffer, isLast);
        return Flow::Continue;
    };
    driver.filter = [this](MpegFrame& frame) { return Filter(frame); };
    driver.error = [this](MpegStream& stream, MpegFrame& frame) { return Error(stream, frame); };
    driver.output = [this](MpegFrame& frame) { return Output(frame); };
    return driver.RunResumable();
}

// Reads in pieces, because a damaged tag may contain any size.
void Mp3EnginePlayer::ReadMore(std::vector<uint8_t>& bytes, size_t count)
{
    while (count) {
        const size_t had = bytes.size(), step = std::min(count, bufferBytes);
        bytes.resize(had + step);
        const size_t read = std::fread(&bytes[had], 1, step, input.get());
        // Drops the part that wasn't filled. A short read can be the end or an error, which Input
        // tells apart with ferror.
        bytes.resize(had + read);
        if (read < step) return;
        count -= step;
    }
}

Flow Mp3EnginePlayer::Input(MpegStream& stream)
{
    if (file.isAtEnd) return Flow::Stop;
    // The unread rest lies in the old buffer, so it is copied before that buffer is replaced.
    buffer = std::vector<uint8_t>(stream.Rest().begin(), stream.Rest().end());
    ReadMore(buffer, bufferBytes);
    if (std::ferror(input.get())) return Flow::Break;
    file.isAtEnd = std::feof(input.get());
    stream.SetBuffer(buffer, file.isAtEnd);
    return Flow::Continue;
}

Flow Mp3EnginePlayer::Header(Mp3Frame frame)
{
    if (HasPassedStop()) return Flow::Stop;
    // The first frame may be a tag, which Filter checks.
    return file.all.frames || mode == ScanHeaders ? CountFrame(frame) : Flow::Continue;
}

Flow Mp3EnginePlayer::CountFrame(Mp3Frame frame)
{
    file.all.Add(frame);
    total.Add(frame);
    // The total already includes this frame, so a frame is left out only if it ends before the
    // start. With a start of 1 second and frames of 1152 samples at 44100 Hz, 38 frames are left
    // out and the 39th is heard.
    const bool isBeforeStart = options.hasStart && total.time < options.start;
    return mode == Probe || isBeforeStart ? Flow::Ignore : Flow::Continue;
}

Flow Mp3EnginePlayer::Filter(MpegFrame& frame)
{
    // Hands the mark of this frame on, so that Error can see at the next frame whether two in a
    // row were wrong.
    file.wasCrcWrong = std::exchange(file.isCrcWrong, false);
    if (ancillary && !WriteAncillary(frame.ancillary)) return Flow::Break;
    if (!file.all.frames) {
        // Some encoders write their name after the sound, so only a frame without sound is a tag.
        const bool hasSound = frame.ancillary.position > 0;
        if (!hasSound && !file.tag.IsKnown() && TagParse(file.tag, frame.bytes, frame.ancillary)) {
            UseLameTag(frame);
            return options.showsTagsOnly ? Flow::Stop : Flow::Ignore;
        }
        if (options.showsTagsOnly) return Flow::Stop;
        // Header has let this frame pass uncounted, so it is counted here, now that it is known
        // not to be a tag.
        if (CountFrame(frame.header) == Flow::Ignore) return Flow::Ignore;
    }
    FadeIn(frame);
    for (std::vector<float>& channel : frame.channels)
        for (float& sample : channel) sample *= float(gain);
    if (std::vector<float>& right = frame.channels[1]; options.channels == Mp3EngineOptions::Mono) {
        for (size_t i = 0; i < right.size(); ++i)
            frame.channels[0][i] = (frame.channels[0][i] + right[i]) / 2;
        // An empty second channel makes Output treat the frame as mono. If the sound was mono from
        // the start, the loop did nothing and the first channel is unchanged.
        right.clear();
    }
    return HandleKeys();
}

void Mp3EnginePlayer::FadeIn(MpegFrame& frame) const
{
    // Both values count samples. With a fade of 2 seconds at 44100 Hz, the length is 88200, and
    // the sample at 44100 is halved.
    const double length = double(options.fadeIn) / EngineSecond * frame.sampleRate;
    const double position = double(file.played.time) / EngineSecond * frame.sampleRate;
    // Without a fade the length is 0, so this also prevents a division by 0.
    if (position >= length) return;
    for (std::vector<float>& channel : frame.channels)
        for (size_t i = 0; i < channel.size(); ++i)
            channel[i] *= float(std::min(1.0, (position + double(i)) / length));
}

// Writes the bits of all frames without gaps.
bool Mp3EnginePlayer::WriteAncillary(BitReader bits)
{
    while (bits.Left()) {
        // The leading 1 moves up with each bit and reaches 0x100 after eight, when the lower eight
        // bits form a byte. Fewer bits wait here for the next frame.
        ancillaryBits = ancillaryBits << 1 | bits.Read(1);
        if (ancillaryBits < 0x100) continue;
        if (std::fputc(int(ancillaryBits & 0xff), ancillary.get()) == EOF) return false;
        ancillaryBits = 1;
    }
    return std::fflush(ancillary.get()) == 0;
}

Flow Mp3EnginePlayer::Output(MpegFrame& frame)
{
    const bool hasTwo = !frame.channels[1].empty();
    const bool isDual = frame.header.IsDualChannel(); // the channels are independent
    // One channel is asked for if the frame has only one and stereo isn't requested, if one side
    // is chosen, or if the two are independent and nothing is chosen. Mixing to mono has already
    // happened in Filter.
    const bool takesOne = !hasTwo ? options.channels != Mp3EngineOptions::Stereo
                                  : options.channels == Mp3EngineOptions::Left ||
                                        options.channels == Mp3EngineOptions::Right ||
                                        (isDual && options.channels == Mp3EngineOptions::AsTheyAre);
    if (!Configure(takesOne ? 1 : 2, frame.sampleRate)) return Flow::Break;
    const std::vector<float>& first = frame.channels[hasTwo && options.channels == Mp3EngineOptions::Right];
    // The second source repeats the first if there is no other, so both are valid whatever number
    // of channels given contains.
    const std::vector<float>* const sources[]{&first, takesOne || !hasTwo ? &first : &frame.channels[1]};
    std::vector<int32_t> samples[2];
    for (int channel = 0; channel < given.channels; ++channel)
        for (const float sample : isResampling ? resamplers[channel](*sources[channel]) : *sources[channel])
            samples[channel].push_back(FixedSample(sample));
    if (!output->Play({{samples[0], samples[1]}, options.dithers}, file.loudness)) return Flow::Break;
    // Follows Play, because FadeIn takes this time as the position of the next frame's first
    // sample.
    file.played.Add(frame.header);
    if (options.verbosity > 0) FollowBitRate(frame.header);
    return Flow::Continue;
}

bool Mp3EnginePlayer::Configure(int channels, int sampleRate)
{
    const PcmFormat asked{channels, options.bitDepth, sampleRate};
    if (asked == wanted) return true;
    wanted = {}; // stays invalid after a failure, so that the next file doesn't use this format
    given = asked;
    if (options.sampleRate) given.sampleRate = options.sampleRate;
    if (!output->Config(given)) return false;
    // Ignores differences that can't be heard.
    isResampling = std::abs(given.sampleRate - sampleRate) >= sampleRate * 2 / 100;
    // At 44100 Hz the limit is 882 Hz, so an output at 44000 Hz gets the samples unchanged, and
    // one at 48000 Hz needs the resamplers.
    if (isResampling)
        for (Resampler& resampler : resamplers)
            if (!resampler.Init(sampleRate, given.sampleRate)) return false;
    wanted = asked;
    return true;
}

Flow Mp3EnginePlayer::Error(MpegStream& stream, MpegFrame& frame)
{
    if (stream.error == MpegStream::LostSync) return SkipTag(stream) ? Flow::Continue : Flow::Break;
    if (stream.error != MpegStream::BadCrc) return Flow::Continue;
    file.isCrcWrong = true;
    // A single frame with a wrong CRC keeps its sound. From the second one in a row on, they are
    // muted.
    if (file.wasCrcWrong) frame.Mute();
    return Flow::Ignore;
}
