/*
 * Turns a project's sequences, tracks and items into one run of fixed-size records and back. Both
 * directions walk the same nesting: table, sequences, tracks, items, and right behind each item
 * its optional blocks. Only counts, flags and lengths tell what comes next, so AppendItem and
 * ReadAttachments must keep the same order. The loops stop at the first failure of the shared
 * RecordReader, which keeps what came before. The hashes and the list of filled parts are in the
 * table and the first sequence, so they can be read without the tracks.
 */
#include "editor/project/files/structurefile.h"

#include <bit>

#include "editor/effects/overlays/storedname.h"
#include "editor/project/files/storedbytes.h"

namespace {

constexpr int LargestSide = 65535;

// Other programs replace the hashes by pointers. Older files contain 0.
uint8_t CheckOf(const ProjectHashes& hashes)
{
    // Unknown hashes give 0, as in older files, so HashesIn accepts that byte for them.
    if (hashes == ProjectHashes()) return 0;
    // Without the rotation, two equal hashes would cancel out to 0 and swapped ones would give the
    // same check.
    const uint32_t mixed = (hashes.folder ^ std::rotl(hashes.companions, 13)) * 0x9E3779B9;
    // The low bits carry into the top byte of the product. A 0 there becomes 1, so that known
    // hashes never look like unknown ones.
    return std::max<uint8_t>(uint8_t(mixed >> 24), 1);
}

// Writing. Each function names all members of what it stores, so that the compiler asks for a new one here.

StoredPictureProperties ToStored(const PictureProperties& props)
{
    const auto& [transparency, rotation, flip, contrast, saturation, brightness, hue, crop, placement] =
        props;
    return {.transparency = int8_t(transparency),
            .rotation = rotation,
            .flip = flip,
            .contrast = contrast,
            .saturation = saturation,
            .brightness = brightness,
            .hue = hue,
            .crop = crop,
            .placement = placement};
}

// Appends the item's record and the blocks that its flags announce. `overlay` is true for items
// outside the first video track.
void AppendItem(CString& bytes, const TimelineItem& item, bool overlay)
{
    const auto& [identity, itemKind, sourcePath, sourceMark, fromRecording, startMs, lengthMs, trimInMs,
                 sourceRangeMs, videoInfo, pictureProps, pictureSettings, itemTransition, motionOffsetMs,
                 hiddenStartMs, hiddenEndMs, audioInfo, audioLevels, pictureOffsetMs, fadeInBeforeMs,
                 fadeOutAfterMs] = item;
    const bool sound = itemKind == ItemKind::Audio, video = itemKind == ItemKind::Video,
               hasSize = video || (!sound && videoInfo != VideoStreamInfo());
    // On the first video track, default picture settings are left out, because the reader then
    // leaves those of a new TimelineItem. Overlays write theirs in any case.
    StoredItem stored{.startMs = startMs,
                      .itemKind = uint8_t(itemKind),
                      .audioMark = sound,
                      .unevennessIsKnown = video,
                      .fromRecording = fromRecording,
                      .motionOffsetMs = int32_t(motionOffsetMs),
                      .hiddenStartMs = int32_t(hiddenStartMs),
                      .hiddenEndMs = int32_t(hiddenEndMs),
                      .fadeInBeforeMs = int32_t(fadeInBeforeMs),
                      .fadeOutAfterMs = int32_t(fadeOutAfterMs),
                      .sourceBytes = sourceMark.bytes,
                      .sourceSample = sourceMark.sample,
                      .trimInMs = trimInMs,
                      .sourceRangeMs = sourceRangeMs,
                      .pictureOffsetMs = pictureOffsetMs,
                      .lengthMs = lengthMs,
                      .itemTransition = itemTransition.has_value(),
                      .pictureSettings = !sound && (overlay || pictureSettings != PictureStyle{}),
                      .pictureProps = !sound,
                      .audioLevels = sound,
                      .streamInfoLength = int32_t(sound ? sizeof audioInfo : hasSize * sizeof videoInfo)};
    StoreName(stored.sourcePath, sourcePath);
    bytes += BytesOf(stored);

    const auto& [volume, speed, fadeIn, fadeOut] = audioLevels;
    // ReadAttachments takes the blocks in exactly this order. A film on the first video track with
    // a transition and default settings has 648 + 88 + 68 bytes, then its video info.
    if (stored.itemTransition) bytes += BytesOf(StoreTransition(*itemTransition, item.TransitionStartMs()));
    if (stored.pictureSettings) bytes += BytesOf(ToStored(pictureSettings));
    if (stored.pictureProps) bytes += BytesOf(ToStored(pictureProps));
    if (stored.audioLevels) bytes += BytesOf(StoredAudioLevels{volume, speed, fadeIn, fadeOut});
    // The stream info has no flag of its own. The reader recognises its type by streamInfoLength,
    // so the two types must differ in size.
    if (sound) bytes += BytesOf(audioInfo);
    if (hasSize) bytes += BytesOf(videoInfo);
}

// `effectSets` counts on through all sequences. Three tracks with, without and with effects get
// the indexes 0, -1 and 1.
void AppendSequence(CString& bytes, const Sequence& sequence, int& effectSets, unsigned filledParts = 0,
                    const ProjectHashes& hashes = {})
{
    const auto& [videoFormat, audioFormat, sizeIsChosen, tracks] = sequence;
    static_assert(AllParts <= UINT8_MAX, "filledParts needs more bits");
    StoredSequence stored{.durationMs = sequence.GetDuration(),
                          .videoFormat = videoFormat,
                          .audioFormat = audioFormat,
                          .sizeIsChosen = sizeIsChosen,
                          .trackCount = int8_t(sequence.TrackCount()),
                          .filledParts = uint8_t(filledParts),
                          .hashCheck = CheckOf(hashes),
                          .folderHash = hashes.folder};
    for (const Track& track : tracks)
        for (const TimelineItem& item : track.items) stored.sourceTotalMs += item.sourceRangeMs;
    bytes += BytesOf(stored);

    for (const Track& track : tracks) {
        const auto& [id, type, name, locked, items, effects] = track;
        StoredTrack record{.trackType = uint8_t(type),
                           .trackMark = uint8_t(id.empty() ? 0 : 255),
                           .locked = locked,
                           .itemCount = int32_t(items.size()),
                           .effectSetIndex = effects.entries.empty() ? -1 : effectSets++};
        StoreKey(record.trackId, id);
        StoreName(record.trackName, name);
        StoreName(record.effectSetName, effects.setName);
        bytes += BytesOf(record);
        // Compares addresses, so `track` must refer into the sequence; with a copy, each track
        // would seem to be an overlay.
        const bool overlay = &track != sequence.GetTrack(sequence.FirstTrackOfType(TrackType::Video));
        for (const TimelineItem& item : items) AppendItem(bytes, item, overlay);
    }
}

// Reading. Values are limited to those that the dialogs allow.

PictureProperties FromStored(const StoredPictureProperties& stored)
{
    // A value out of range isn't damage: a contrast of 150 becomes 100 and -300 becomes -100.
    const auto change = [](int value) { return std::clamp(value, -100, 100); };
    return {.transparency = std::clamp<int>(stored.transparency, 0, 100),
            .rotation = std::clamp(stored.rotation, 0, 360),
            .flip = std::clamp(stored.flip, 0, 2),
            .contrast = change(stored.contrast),
            .saturation = change(stored.saturation),
            .brightness = change(stored.brightness),
            .hue = change(stored.hue),
            .crop = stored.crop,
            .placement = stored.placement};
}

AudioItemSettings FromStored(const StoredAudioLevels& stored)
{
    return {std::clamp(stored.volume, 0, 200), std::clamp(stored.speed, 50, 200),
            std::clamp(stored.fadeIn, 0, 500), std::clamp(stored.fadeOut, 0, 500)};
}

// Only keeps the settings that the item's kind uses.
void ReadAttachments(RecordReader& in, const StoredItem& stored, TimelineItem& item)
{
    // Even blocks that this kind doesn't use must be read, since the next one starts behind them.
    // Their values go into an item that is thrown away.
    TimelineItem ignored;
    TimelineItem& picture = item.itemKind == ItemKind::Audio ? ignored : item;
    TimelineItem& sound = item.itemKind == ItemKind::Audio ? item : ignored;
    if (stored.itemTransition) picture.itemTransition = ReadTransition(in);
    if (stored.pictureSettings) picture.pictureSettings = FromStored(in.Get<StoredPictureStyle>());
    if (stored.pictureProps) picture.pictureProps = FromStored(in.Get<StoredPictureProperties>());
    if (stored.audioLevels) sound.audioLevels = FromStored(in.Get<StoredAudioLevels>());
    if (stored.streamInfoLength == sizeof(VideoStreamInfo)) {
        const auto info = in.Get<VideoStreamInfo>();
        if (item.itemKind == ItemKind::Picture) {
            item.videoInfo = {.width = info.width, .height = info.height};
        } else if (item.itemKind == ItemKind::Video) {
            item.videoInfo = info;
            item.videoInfo.isMirrored = info.isMirrored == 1;
            // Without the flag the file can't tell, so its films count as uneven, except
            // recordings.
            if (!stored.unevennessIsKnown && !item.fromRecording) item.videoInfo.isUneven = true;
        }
    } else if (stored.streamInfoLength == sizeof(AudioStreamInfo)) {
        sound.audioInfo = in.Get<AudioStreamInfo>();
    } else {
        in.Require(stored.streamInfoLength == 0);
    }
}

// An item must start at `earliestMs` or later: if that is 8000, a start of 7900 fails. After a
// failed check the item is still filled in, but ReadList drops it.
TimelineItem ReadItem(RecordReader& in, int64_t earliestMs)
{
    const auto stored = in.Get<StoredItem>();
    // A path that runs past LongestPath is damage. It isn't shortened, since that would name
    // another file.
    in.Require(stored.itemKind <= uint8_t(ItemKind::Last) &&
               stored.sourcePath[TimelineItem::LongestPath] == 0);
    TimelineItem item{.itemKind = ItemKind(stored.itemKind),
                      .sourcePath = StoredName(stored.sourcePath),
                      .sourceMark = {stored.sourceBytes, stored.sourceSample},
                      .fromRecording = stored.fromRecording != 0,
                      .startMs = in.Time(stored.startMs, earliestMs),
                      .lengthMs = in.Time(stored.lengthMs, 1),
                      .trimInMs = in.Time(stored.trimInMs),
                      .sourceRangeMs = in.Time(stored.sourceRangeMs),
                      .motionOffsetMs = std::max(stored.motionOffsetMs, 0),
                      .hiddenStartMs = std::max(stored.hiddenStartMs, 0),
                      .hiddenEndMs = std::max(stored.hiddenEndMs, 0)};
    // The offset may be negative, but together with trimInMs it can't fall below 0: for a trimInMs
    // of 500 the least is -500.
    item.pictureOffsetMs = in.Time(stored.pictureOffsetMs, -item.trimInMs);
    item.fadeInBeforeMs = std::max(stored.fadeInBeforeMs, 0);
    item.fadeOutAfterMs = std::max(stored.fadeOutAfterMs, 0);
    ReadAttachments(in, stored, item);
    return item;
}

void ReadTrack(RecordReader& in, std::vector<Track>& tracks)
{
    const auto stored = in.Get<StoredTrack>();
    Track track{.trackId = StoredName(stored.trackId),
                .trackType = TrackType(stored.trackType),
                .trackName = CString(WholeCharacters(StoredName(stored.trackName), Track::LongestName)),
                .locked = stored.locked == 1,
                .effectSet{StoredName(stored.effectSetName)}};
    // A set name that fills all 40 bytes has no terminating zero and is damage, while a long track
    // name is only shortened.
    in.Require(track.trackType >= TrackType::Video && track.trackType <= TrackType::Last &&
               track.effectSet.setName.size() < sizeof stored.effectSetName);
    if (in.Failed()) return;
    // ReadList fills track.items in place, so GetTrackLength already includes the items read
    // before. This makes overlapping or unsorted items fail.
    ReadList(in, stored.itemCount, track.items,
             [&](RecordReader&) { return ReadItem(in, track.GetTrackLength()); });
    // Also keeps a track whose items broke off, with those before the damage.
    tracks.push_back(std::move(track));
}

Sequence ReadSequence(RecordReader& in)
{
    const auto stored = in.Get<StoredSequence>();
    Sequence sequence{.videoFormat = stored.videoFormat,
                      .audioFormat = stored.audioFormat,
                      .sizeIsChosen = stored.sizeIsChosen == 1};
    for (const int side : {stored.videoFormat.width, stored.videoFormat.height})
        in.Require(side >= 0 && side <= LargestSide);
    // NaN fails here too, because no comparison with it is true.
    in.Require(stored.videoFormat.frameRate >= 0 && stored.videoFormat.frameRate <= 1e6);
    const Sequence& same = sequence;
    in.Require(stored.trackCount >= 0 && sequence == same); // see ReadList
    if (in.Failed()) return {};
    for (int left = stored.trackCount; left > 0 && !in.Failed(); --left) ReadTrack(in, sequence.tracks);
    return sequence;
}

} // namespace

StoredTransition StoreTransition(const TransitionItem& transition, int64_t startMs)
{
    const auto& [typeName, typeIndex, durationMs] = transition;
    StoredTransition stored{.startMs = startMs, .durationMs = durationMs, .typeIndex = typeIndex};
    StoreName(stored.typeName, typeName);
    return stored;
}

TransitionItem ReadTransition(RecordReader& in)
{
    const auto stored = in.Get<StoredTransition>();
    in.Require(stored.typeName[sizeof stored.typeName - 1] == 0);
    return {StoredName(stored.typeName), stored.typeIndex, in.Time(stored.durationMs)};
}

// Only the first sequence gets the filled parts, the folder hash and the check; the further ones
// store 0 there. `effectSets` is shared so that no index occurs twice.
CString StoreStructure(const ProjectContent& content, const ProjectHashes& hashes)
{
    CString bytes;
    int effectSets = 0;
    bytes += BytesOf(StoredSequenceTable{.sequenceCount = int8_t(1 + content.furtherSequences.size()),
                                         .companionsHash = hashes.companions});
    AppendSequence(bytes, content.sequence, effectSets, FilledPartsOf(content), hashes);
    for (const Sequence& sequence : content.furtherSequences) AppendSequence(bytes, sequence, effectSets);
    return bytes;
}

unsigned FilledPartsOf(const ProjectContent& content)
{
    // A part is filled if it differs from that of an empty project. PartStructure is left out,
    // because it is this file itself.
    return content.Differences({}) & ~PartStructure;
}

unsigned ListedParts(std::string_view structure)
{
    RecordReader in(structure);
    // Reading the table moves the reader on to the first sequence, so this must come before the
    // next line.
    const bool hasSequence = in.Get<StoredSequenceTable>().sequenceCount > 0;
    return hasSequence ? in.Get<StoredSequence>().filledParts : 0;
}

ProjectHashes HashesIn(std::string_view structure)
{
    RecordReader in(structure);
    const auto table = in.Get<StoredSequenceTable>();
    const auto sequence = table.sequenceCount > 0 ? in.Get<StoredSequence>() : StoredSequence{};
    const ProjectHashes hashes{sequence.folderHash, table.companionsHash};
    // If the check doesn't fit, the hashes count as unknown. Without a sequence it is 0, which
    // only fits hashes of 0.
    return sequence.hashCheck == CheckOf(hashes) ? hashes : ProjectHashes();
}

bool LoadStructure(std::string_view bytes, ProjectContent& content)
{
    RecordReader in(bytes);
    const int count = in.Get<StoredSequenceTable>().sequenceCount;
    in.Require(count >= 0);
    content = {count > 0 ? ReadSequence(in) : Sequence::WithTracks({})};
    // The sequence in which the reading fails is still added, with the tracks before the damage.
    for (int i = 1; i < count && !in.Failed(); ++i) content.furtherSequences.push_back(ReadSequence(in));
    // Bytes left over after the last sequence give false too, although all sequences have been
    // read.
    return in.IsComplete();
}
