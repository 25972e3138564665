// Each function that stores a record names all of its members, so that the compiler asks for a new one here.
#include "editor/project/files/companionfiles.h"

#include <cmath>
#include <map>

#include "editor/effects/frames/effectid.h"
#include "editor/effects/overlays/storedname.h"
#include "editor/project/content/shownpictures.h"
#include "editor/project/files/cursorpng.h"
#include "editor/project/files/storedbytes.h"
#include "editor/project/files/structurefile.h"

namespace {

template<class Record>
CString CountOf(const std::vector<Record>& list)
{
    // The count has four bytes, since the loaders pass it to ReadList as an int32_t. An empty list
    // still writes a 0.
    CString bytes;
    bytes += BytesOf(int32_t(list.size()));
    return bytes;
}

// Stores only whether each exact edge still equals the one that Span returns: bit 0 for the start,
// bit 1 for the end. If just the end matches, the result is 0 + 2 * 1 = 2. An exact edge that
// differs is not stored, and LoadExactEdges makes it -1.
template<class Record>
StoredExactEdges StoreExactEdges(const Record& record)
{
    const auto [startMs, endMs] = record.Span();
    const int atStart = record.exactEdges.startMs == startMs, atEnd = record.exactEdges.endMs == endMs;
    return StoredExactEdges(atStart + 2 * atEnd);
}

// Records of other programs may contain any value here.
template<class Record>
void LoadExactEdges(Record& record, StoredExactEdges edges)
{
    // Span must already return the loaded times, so callers build the whole record before they
    // call this. With edges = 2 and a span from 1000 to 5000, the exact edges become -1 and 5000.
    // A value above 3 leaves them as the record was constructed.
    const auto [startMs, endMs] = record.Span();
    if (edges <= 3) record.exactEdges = {edges & 1 ? startMs : -1, edges & 2 ? endMs : -1};
}

// The three points are only useful together, so a single bad one discards the whole area. NaN and
// infinity fail the comparison, too. The limit applies to the sum: a point at 600000, 500000 is
// rejected, although each coordinate is below 1e6.
PictureArea LoadChosenArea(const PictureArea& stored)
{
    const auto isValid = [](FloatPoint point) { return std::abs(point.x) + std::abs(point.y) < 1e6f; };
    return isValid(stored.corner) && isValid(stored.alongX) && isValid(stored.alongY) ? stored
                                                                                      : PictureArea{};
}

// ".mrk": records until the end of the file, each with its name and note.

CString StoreMarkers(const ProjectContent& content)
{
    CString bytes;
    for (const auto& [startMs, name, note] : content.markers) {
        // The lengths come first because the texts are appended without a separator. LoadMarkers
        // takes them apart in the same order, name before note.
        bytes += BytesOf(StoredMarker{
            .timeMs = startMs, .nameLength = int32_t(name.size()), .noteLength = int32_t(note.size())});
        bytes += name + note;
    }
    return bytes;
}

bool LoadMarkers(std::string_view bytes, ProjectContent& content)
{
    RecordReader in(bytes);
    content.markers.clear();
    while (!in.AtEnd()) {
        const auto stored = in.Get<StoredMarker>();
        // Braces guarantee the evaluation from left to right, so the name is taken from the bytes
        // before the note. With parentheses, the order would be open.
        MarkerItem marker{in.Time(stored.timeMs), in.Bytes(stored.nameLength), in.Bytes(stored.noteLength)};
        // A marker that is cut off is dropped, while those before it stay in the content even
        // though the function then returns false.
        if (!in.Failed()) content.markers.push_back(std::move(marker));
    }
    return in.IsComplete();
}

// ".cot": the number of records, the records and, except in old files, their names, texts and pictures.

CString StoreCallouts(const ProjectContent& content)
{
    // The texts are collected separately and put behind the last record, because LoadCallouts
    // reads all records before the first text.
    CString bytes = CountOf(content.callouts), texts;
    for (const CalloutItem& callout : content.callouts) {
        const auto& [startMs, durationMs, name, shapeKey, text, font, textColor, style, imagePath, rect,
                     fadeOutSeconds, pictureTrackId, flashHotSpot, pauseAtEnd, clickAction, actionTarget,
                     exactEdges, chosen] = callout;
        // `textLength` and `showSeconds` only repeat what is stored elsewhere. ReadCallout uses
        // neither: it takes the duration from `durationMs`, and the text arrives later with its
        // own count.
        StoredCallout stored{.startMs = startMs,
                             .exactEdges = StoreExactEdges(callout),
                             .durationMs = durationMs,
                             .textLength = int32_t(text.size()),
                             .font = ToStored(font),
                             .textColor = textColor,
                             .style = ToStored(style),
                             .chosenCorner = chosen.corner,
                             .chosenAlongX = chosen.alongX,
                             .chosenAlongY = chosen.alongY,
                             .rect = rect,
                             .showSeconds = float(durationMs / 1000),
                             .fadeOutSeconds = fadeOutSeconds,
                             .flashHotSpot = flashHotSpot,
                             .clickAction = uint8_t(clickAction),
                             .pauseAtEnd = pauseAtEnd};
        StoreKey(stored.shapeKey, shapeKey);
        StoreName(stored.actionTarget, actionTarget);
        StoreKey(stored.pictureTrackId, pictureTrackId);
        bytes += BytesOf(stored);
        // LoadCallouts reads the texts in this order for each callout. Another order here would
        // exchange them without any error.
        for (const CString& each : {name, text, imagePath}) AppendCounted(texts, each);
    }
    return bytes + texts;
}

CalloutItem ReadCallout(RecordReader& in)
{
    const auto stored = in.Get<StoredCallout>();
    // Must be checked while it is still a number, as the conversion to ClickAction below accepts
    // any byte.
    in.Require(stored.clickAction <= uint8_t(ClickAction::Last));
    // The name, text and image path stay empty here. LoadCallouts fills them in after it has read
    // all records.
    CalloutItem callout{.startMs = in.Time(stored.startMs),
                        .durationMs = in.Time(stored.durationMs),
                        .shapeKey = StoredName(stored.shapeKey),
                        .font = FromStored(stored.font),
                        .textColor = stored.textColor,
                        .style = FromStored(stored.style),
                        .rect = stored.rect,
                        .fadeOutSeconds = stored.fadeOutSeconds,
                        .pictureTrackId = StoredName(stored.pictureTrackId),
                        .flashHotSpot = stored.flashHotSpot != 0,
                        .pauseAtEnd = stored.pauseAtEnd != 0,
                        .clickAction = ClickAction(stored.clickAction),
                        .actionTarget = StoredName(stored.actionTarget),
                        .chosenArea =
                            LoadChosenArea({stored.chosenCorner, stored.chosenAlongX, stored.chosenAlongY})};
    LoadExactEdges(callout, stored.exactEdges);
    return callout;
}

// Works in two passes: first the records, then three texts for each of them. A file that ends
// after the records is an old one, so its callouts keep empty texts and this is no damage.
bool LoadCallouts(std::string_view bytes, ProjectContent& content)
{
    RecordReader in(bytes);
    ReadList(in, in.Get<int32_t>(), content.callouts, ReadCallout);
    if (!in.AtEnd())
        for (CalloutItem& callout : content.callouts)
            for (CString* text : {&callout.name, &callout.text, &callout.imagePath}) *text = in.Counted();
    return in.IsComplete();
}

// ".cap": the number of records, and the records with their texts.

CString StoreCaptions(const ProjectContent& content)
{
    return StoreCaptionList(content.captions);
}

CaptionItem ReadCaption(RecordReader& in)
{
    const auto stored = in.Get<StoredCaption>();
    // Negative motion times don't reject the caption but become 0, for example -200.
    CaptionItem caption{.startMs = in.Time(stored.startMs, -1),
                        .durationMs = in.Time(stored.durationMs),
                        .style = FromStored(stored.style),
                        .motionBeforeMs = std::max(stored.motionBeforeMs, 0),
                        .motionAfterMs = std::max(stored.motionAfterMs, 0)};
    LoadExactEdges(caption, stored.exactEdges);
    // The text follows its record directly, unlike those of callouts, so it has to be read before
    // the next caption. It is part of the style, which the initializer above has replaced as a
    // whole.
    caption.style.text = in.Counted();
    return caption;
}

// SalvageCaptionList uses this too and ignores the result, so the captions before a damage must
// remain in the content.
bool LoadCaptions(std::string_view bytes, ProjectContent& content)
{
    RecordReader in(bytes);
    ReadList(in, in.Get<int32_t>(), content.captions, ReadCaption);
    return in.IsComplete();
}

// ".spe": one set per track until the end of the file, with entries, their parameters and labels.

template<class Content, class Function>
void ForEachEffectSet(Content& content, Function function)
{
    // Content is a template parameter so that storing can pass a const content and loading one
    // that it changes. The tracks of the main sequence come first, then those of the further
    // sequences.
    for (auto& track : content.sequence.tracks) function(track.effectSet);
    for (auto& sequence : content.furtherSequences)
        for (auto& track : sequence.tracks) function(track.effectSet);
}

void AppendEffectEntry(CString& bytes, const EffectEntry& entry)
{
    const auto& [startMs, durationMs, leadMs, tailMs, label, rect, effectId, effectName, settings, exactEdges,
                 chosen] = entry;
    // The parameters are converted before the record is built, because it contains their length.
    // In the file they follow the record, and the label comes last.
    const std::vector<uint8_t> params = StoreEffectParams(settings);
    // The two coordinates of `chosen.alongY` have separate places in the record. ReadEffectEntry
    // joins them again.
    StoredEffectEntry stored{.startMs = startMs,
                             .exactEdges = StoreExactEdges(entry),
                             .chosenAlongYx = chosen.alongY.x,
                             .durationMs = durationMs,
                             .chosenCorner = chosen.corner,
                             .leadMs = leadMs,
                             .tailMs = tailMs,
                             .chosenAlongX = chosen.alongX,
                             .rect = rect,
                             .effectId = effectId,
                             .paramLength = int32_t(params.size()),
                             .chosenAlongYy = chosen.alongY.y,
                             .labelLength = int32_t(label.size())};
    StoreName(stored.effectName, effectName);
    bytes += BytesOf(stored);
    bytes.append(params.begin(), params.end());
    bytes += label;
}

EffectEntry ReadEffectEntry(RecordReader& in)
{
    const auto stored = in.Get<StoredEffectEntry>();
    // Valid numbers go from 0 to effectCount - 1. The number also selects how ReadEffectParams
    // interprets the parameters below.
    in.Require(stored.effectId >= 0 && stored.effectId < effectCount);
    // Must be read before the initializer below. There, the label is evaluated before the
    // parameters, and would otherwise consist of their bytes.
    const CString params = in.Bytes(stored.paramLength);
    EffectEntry entry{
        .startMs = in.Time(stored.startMs),
        .durationMs = in.Time(stored.durationMs),
        .leadMs = in.Time(stored.leadMs),
        .tailMs = in.Time(stored.tailMs),
        .label = in.Bytes(stored.labelLength),
        .rect = stored.rect,
        .effectId = stored.effectId,
        .effectName = StoredName(stored.effectName),
        .params = ReadEffectParams(stored.effectId, std::vector<uint8_t>(params.begin(), params.end())),
        .chosenArea = LoadChosenArea(
            {stored.chosenCorner, stored.chosenAlongX, {stored.chosenAlongYx, stored.chosenAlongYy}})};
    LoadExactEdges(entry, stored.exactEdges);
    return entry;
}

CString StoreEffectSets(const ProjectContent& content)
{
    CString bytes;
    ForEachEffectSet(content, [&](const EffectSet& set) {
        const auto& [setName, entries] = set;
        // Sets are found by name and not by position, so those without entries can be left out.
        if (entries.empty()) return;
        // The number of entries tells the reader where the next set begins, as there is no other
        // mark between them.
        StoredEffectSet stored{.entryCount = int32_t(entries.size())};
        StoreName(stored.setName, setName);
        bytes += BytesOf(stored);
        for (const EffectEntry& entry : entries) AppendEffectEntry(bytes, entry);
    });
    return bytes;
}

bool LoadEffectSets(std::string_view bytes, ProjectContent& content)
{
    RecordReader in(bytes);
    std::vector<EffectSet> sets;
    while (!in.AtEnd()) {
        const auto stored = in.Get<StoredEffectSet>();
        // The set joins the list before its entries are read, so that those before a damage are
        // still assigned to a track.
        EffectSet& set = sets.emplace_back(StoredName(stored.setName));
        ReadList(in, stored.entryCount, set.entries, ReadEffectEntry);
        // Entries with the same start keep their order in the file. With starts of 500, 200 and
        // 200, the last two move to the front, and the second remains before the third.
        std::ranges::stable_sort(set.entries, {}, &EffectEntry::startMs);
    }
    // The tracks must exist already, so the structure of the project has to be loaded first. If
    // several stored sets have the same name, the first is used. It is copied and not moved,
    // because more than one track may have this name. Tracks without a name or without a stored
    // set keep what they have.
    ForEachEffectSet(content, [&](EffectSet& set) {
        const auto found = std::ranges::find(sets, set.setName, &EffectSet::setName);
        if (found != sets.end() && !set.setName.empty()) set = *found;
    });
    return in.IsComplete();
}

// ".cse": the number of records and the records, followed by the number of pictures and the pictures.

CString StoreCursorEffects(const ProjectContent& content)
{
    CString bytes = CountOf(content.cursorEffects);
    std::map<const PixelPicture*, CString> encoded; // Many effects may share a picture.
    // These pointers stay valid while `encoded` grows, because a std::map doesn't move its values
    // when others are inserted.
    std::vector<const CString*> pictures;
    for (const CursorEffectItem& effect : content.cursorEffects) {
        CursorEffectRecord stored = StoreCursorEffect(effect);
        // The flag tells the loader which effects take a picture from the list at the end, where
        // the pictures have no reference to their effects.
        stored.cursorImage = !effect.cursorImage.IsEmpty();
        bytes += BytesOf(stored);
        if (!stored.cursorImage) continue;
        // The address of the picture is the key. If three effects share one, it is encoded once
        // but written three times.
        CString& png = encoded[&effect.cursorImage.Picture()];
        if (png.empty()) png = EncodeCursorPng(effect.cursorImage.Picture());
        // This also adds a picture that couldn't be encoded, as an empty one. Otherwise there
        // would be fewer pictures than flags, and the following effects would get the wrong ones.
        pictures.push_back(&png);
    }
    bytes += CountOf(pictures);
    for (const CString* picture : pictures) AppendCounted(bytes, *picture);
    return bytes;
}

// An effect whose picture can't be read shows the recorded cursor.
bool LoadCursorEffects(std::string_view bytes, ProjectContent& content)
{
    RecordReader in(bytes);
    std::vector<CursorEffectItem>& effects = content.cursorEffects;
    std::vector<size_t> withPicture;
    ReadList(in, in.Get<int32_t>(), effects, [&](RecordReader&) {
        const auto stored = in.Get<CursorEffectRecord>();
        CursorEffectItem effect = LoadCursorEffect(stored);
        effect.startMs = in.Time(stored.startMs);
        // The effect isn't in the list yet, so the present size is the index that it will get: 0
        // for the first one.
        if (stored.cursorImage) withPicture.push_back(effects.size());
        return effect;
    });
    // Pictures are assigned only by their order, so their number must match the flags of the
    // effects.
    in.Require(in.Get<int32_t>() == std::ssize(withPicture));
    std::map<CString, SharedPixelPicture>
        cursors;                  // A cursor that many effects have is decoded and counted once.
    // That is 16777216 pixels, or 65536 for each of 256 cursors, such as 256 by 256. All calls of
    // DecodeCursorPng below share this variable.
    int64_t pixelsLeft = 1 << 24; // enough for 256 cursors of the largest size
    bool areDecoded = true;
    for (const size_t index : withPicture) {
        const CString png = in.Counted();
        // Effects before the missing picture keep theirs.
        if (in.Failed()) return false;
        // The PNG bytes themselves are the key. A repeated picture takes the earlier result, even
        // if that is empty because decoding failed.
        const auto [cursor, isNew] = cursors.try_emplace(png);
        if (isNew) cursor->second = DecodeCursorPng(png, pixelsLeft);
        effects[index].cursorImage = cursor->second;
        // A picture that can't be decoded doesn't end the loop, since the next one begins at a
        // known place. It only makes the result false.
        areDecoded = areDecoded && !cursor->second.IsEmpty();
    }
    return areDecoded && in.IsComplete();
}

// ".sqz": the same format as in a recording.

CString StoreQuizzes(const ProjectContent& content)
{
    return StoreQuizItems(content.quizItems);
}

bool LoadQuizzes(std::string_view bytes, ProjectContent& content)
{
    const auto all = LoadQuizItems(bytes);
    // This reader has no bytes. It only applies the same check of times as the other formats and
    // remembers a failure.
    RecordReader times({});
    content.quizItems.clear();
    // Without a complete list, the items that can still be read are used. The function then
    // returns false even if all of their times are valid.
    for (const QuizItem& item : all ? *all : SalvageQuizItems(bytes)) {
        times.Time(item.startMs);
        if (!times.Failed()) content.quizItems.push_back(item);
    }
    return all && !times.Failed();
}

// ".tsn": the number of records and the records.

CString StoreTransitions(const ProjectContent& content)
{
    CString bytes = CountOf(content.transitions);
    for (const TransitionItem& transition : content.transitions)
        bytes += BytesOf(StoreTransition(transition, 0));
    return bytes;
}

bool LoadTransitions(std::string_view bytes, ProjectContent& content)
{
    RecordReader in(bytes);
    ReadList(in, in.Get<int32_t>(), content.transitions, ReadTransition);
    return in.IsComplete();
}

// Existing projects contain a hash that depends on the number and order of these lines. With another one,
// HashOfCompanions must still return the same for projects that don't have the new file.
constexpr CompanionFormat Formats[]{
    {PartMarkers, ".mrk", StoreMarkers, LoadMarkers},
    {PartCallouts, ".cot", StoreCallouts, LoadCallouts},
    {PartCaptions, ".cap", StoreCaptions, LoadCaptions},
    {PartEffectSets, ".spe", StoreEffectSets, LoadEffectSets},
    {PartCursorEffects, ".cse", StoreCursorEffects, LoadCursorEffects},
    {PartQuizItems, ".sqz", StoreQuizzes, LoadQuizzes},
    {PartTransitions, ".tsn", StoreTransitions, LoadTransitions},
};

} // namespace

// The span refers to a constant array that exists as long as the program, so callers may keep it.
std::span<const CompanionFormat> CompanionFormats()
{
    return Formats;
}

CString StoreCaptionList(const std::vector<CaptionItem>& captions)
{
    CString bytes = CountOf(captions);
    for (const CaptionItem& caption : captions) {
        const auto& [startMs, durationMs, style, motionBeforeMs, motionAfterMs, exactEdges] = caption;
        bytes += BytesOf(StoredCaption{.startMs = startMs,
                                       .motionBeforeMs = int32_t(motionBeforeMs),
                                       .motionAfterMs = int32_t(motionAfterMs),
                                       .durationMs = durationMs,
                                       .style = ToStored(style),
                                       .exactEdges = StoreExactEdges(caption)});
        // ReadCaption expects the text right behind its record, so it can't be collected and
        // appended at the end as for callouts.
        AppendCounted(bytes, style.text);
    }
    return bytes;
}

std::vector<CaptionItem> SalvageCaptionList(std::string_view bytes)
{
    ProjectContent content;
    // The result is ignored on purpose: after a damage, the content has the captions that came
    // before it.
    LoadCaptions(bytes, content);
    // A member of a local variable isn't moved by itself on return, so without std::move the list
    // would be copied.
    return std::move(content.captions);
}

CString StoreClipBox(const std::vector<ClipboxRecord>& records)
{
    CString bytes;
    for (const auto& [id, path] : records) {
        // Starts with zeros, because LoadClipBox rejects a record whose path has no 0 at the index
        // LongestPath.
        StoredClipboxRecord stored{};
        StoreKey(stored.id, id);
        StoreName(stored.path, path);
        bytes += BytesOf(stored);
    }
    return bytes;
}

// Unlike the loaders above, this returns no partial list: one invalid record discards all. No
// value means damage, whereas an empty list is a valid clip box.
std::optional<std::vector<ClipboxRecord>> LoadClipBox(std::string_view bytes)
{
    // Ignores an incomplete record at the end.
    RecordReader in(bytes.substr(0, bytes.size() - bytes.size() % sizeof(StoredClipboxRecord)));
    std::vector<ClipboxRecord> records;
    while (!in.AtEnd()) {
        const auto stored = in.Get<StoredClipboxRecord>();
        // The path must have at least one byte and end within its field. One with exactly
        // LongestPath bytes is still valid, as its final 0 is at that index.
        in.Require(stored.path[0] != 0 && stored.path[TimelineItem::LongestPath] == 0);
        records.push_back({StoredName(stored.id), StoredName(stored.path)});
    }
    if (!in.IsComplete()) return {};
    return records;
}
