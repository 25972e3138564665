/*
 * Collects the length and the volume of a file from its tags. If the input can seek, the tags at
 * its start or end are read before playback; otherwise they are parsed when they turn up in the
 * stream. The encoder's tag in a frame can supply a length and gains as well. Volumes end up in
 * `options.volumeAdjustment`, where a later value replaces an earlier one, and `file.bytes` is
 * reduced by the tags so that it describes the sound.
 */
#include "spare/audio/mp3engine/mp3engineplayer.h"

#include <algorithm>
#include <cstdlib>

// Reads the tags of a file and applies their values.

namespace {

size_t TagBytes(std::span<const uint8_t> bytes)
{
    constexpr size_t version1Bytes = 128;
    constexpr uint8_t mark[]{'T', 'A', 'G'};
    const bool isVersion1 = bytes.size() >= 3 && std::ranges::equal(bytes.first(3), mark);
    return isVersion1 ? version1Bytes : Id3TagBytes(bytes);
}

} // namespace

void Mp3EnginePlayer::ReadFileTags()
{
    constexpr size_t headBytes = 10, version1Bytes = 128;
    const long first = std::ftell(input.get());
    if (first < 0 || std::fseek(input.get(), 0, SEEK_END) != 0) {
        // Without seeking, SkipTag has to parse the tags during playback.
        file.parsesStreamTags = true;
        return;
    }
    file.bytes = std::ftell(input.get());
    std::vector<uint8_t> end, tag;
    if (file.bytes >= int64_t(version1Bytes) && std::fseek(input.get(), -long(version1Bytes), SEEK_END) == 0)
        ReadMore(end, version1Bytes);
    std::fseek(input.get(), first, SEEK_SET);
    ReadMore(tag, headBytes);
    // The first 10 bytes tell the size of the tag. For 300 bytes this reads 290 more, and without
    // a tag the difference is 0.
    ReadMore(tag, Id3TagBytes(tag) - std::min(tag.size(), Id3TagBytes(tag)));
    std::fseek(input.get(), first, SEEK_SET);
    // The tag at the end counts only if there is none at the start.
    const Id3Tag fields = Id3TagBytes(tag) ? Id3Tag::Parse(tag) : Id3Tag::ParseVersion1(end);
    if (!fields.IsEmpty()) UseId3Tag(fields);
}

void Mp3EnginePlayer::UseId3Tag(const Id3Tag& tag)
{
    const bool isShown = options.verbosity >= 0 || options.showsTagsOnly;
    if (isShown) console.ShowId3Tag(tag);
    // A missing or unreadable text gives 0 and is ignored. The upper limit also keeps absurd
    // lengths out of `file.time`.
    if (const double milliseconds = std::atof(tag.Text("TLEN").c_str());
        milliseconds > 0 && milliseconds < 1e9)
        file.time = EngineTime(milliseconds * (EngineSecond / 1000));
    const Id3Tag::Bytes field = tag.Field("RVA2");
    const std::optional<double> volume = Id3MasterVolume(field);
    if (volume && (!options.ignoresVolumeTags || options.showsTagsOnly)) {
        options.volumeAdjustment = *volume;
        SetGain();
        const CString name(field.begin(), std::ranges::find(field, 0));
        if (isShown)
            console.ShowField("Relative Volume",
                              Format("%+.1f dB adjustment (%s)", options.volumeAdjustment, name.c_str()));
    }
    constexpr size_t gainBytes = 8;
    if (const Id3Tag::Bytes gains = tag.Field("RGAD"); gains.size() >= gainBytes) {
        BitReader reader{gains, 32};
        // Read in a statement of its own, because the order in which arguments are evaluated isn't
        // fixed and the radio gain comes first in the field.
        const ReplayGain radio = ReplayGain::From(reader.Read(16));
        UseReplayGain(radio, ReplayGain::From(reader.Read(16)));
    }
}

void Mp3EnginePlayer::UseReplayGain(ReplayGain radio, ReplayGain audiophile)
{
    // The first gain found in a file wins, so a later tag doesn't replace it, except when only
    // tags are shown.
    if (!options.showsTagsOnly && (!options.usesReplayGain || file.hasReplayGain)) return;
    const bool isAudiophile = options.prefersAudiophileGain && audiophile.IsSet();
    const ReplayGain& chosen = isAudiophile ? audiophile : radio;
    if (!chosen.IsSet()) return;
    file.hasReplayGain = true;
    options.volumeAdjustment = chosen.Decibels();
    SetGain();
    if (options.verbosity >= 0 || options.showsTagsOnly)
        console.ShowField("Replay Gain", Format("%+.1f dB %s adjustment (%s)", chosen.Decibels(),
                                                isAudiophile ? "audiophile" : "radio",
                                                ReplayGainOriginatorName(chosen.originator)));
}

void Mp3EnginePlayer::UseLameTag(const MpegFrame& frame)
{
    const LameTag& tag = file.tag;
    const int64_t own = std::ssize(frame.bytes);
    if (options.showsTagsOnly && options.verbosity > 0)
        console.ShowLameTag(tag);
    else if (tag.hasLame)
        UseReplayGain(tag.radio, tag.audiophile);
    // Counts a single frame to get its duration, which is then multiplied by the number of frames
    // in the tag.
    Count one;
    one.Add(frame.header);
    if (tag.parts & LameTag::Frames) file.time = one.time * tag.frames;
    // The frame with the tag contains no sound to count. If the size of the input isn't known, the
    // size in the tag is used instead.
    if (file.bytes >= own)
        file.bytes -= own;
    else if (tag.parts & LameTag::Bytes && tag.bytes > own)
        file.bytes = tag.bytes - own;
}

// If the buffer contains only a part of a needed tag, reads the rest from the file.
bool Mp3EnginePlayer::SkipTag(MpegStream& stream)
{
    const size_t bytes = TagBytes(stream.Here());
    if (!bytes) return true;
    // Keeps the estimate of the remaining time free of tags; the minimum prevents a negative size.
    file.bytes -= std::min(file.bytes, int64_t(bytes));
    if (mode != CopyTags && !file.parsesStreamTags) {
        stream.Skip(bytes);
        return true;
    }
    // Copies the buffered part before skipping it. If 2000 of 5000 bytes are in the buffer, the
    // other 3000 then come directly from the file.
    const auto here = stream.Here().first(std::min(bytes, stream.Here().size()));
    std::vector<uint8_t> tag(here.begin(), here.end());
    stream.Skip(tag.size());
    if (input) ReadMore(tag, bytes - tag.size());
    if (tag.size() < bytes) return true; // the file ends within the tag
    if (file.parsesStreamTags && Id3TagBytes(tag)) UseId3Tag(Id3Tag::Parse(tag));
    // Only a failed copy returns false; without a copy, or for a version 1 tag, there is nothing
    // to write.
    return !tagCopy || !Id3TagBytes(tag) ||
           (std::fwrite(tag.data(), 1, tag.size(), tagCopy.get()) == tag.size() &&
            std::fflush(tagCopy.get()) == 0);
}
