// Tests the format of a project's files: the offsets of their fields, and that damaged files never lead to
// invalid content.
#include <gtest/gtest.h>

#include <cstring>
#include <numeric>

#include "editor/project/content/recordid.h"
#include "editor/project/content/sourcefiles.h"
#include "editor/project/files/companionfiles.h"
#include "editor/project/files/cursorpng.h"
#include "editor/project/files/structurefile.h"
#include "tests/editor/project/randomedits.h"

// Replace functions that need Windows.
static int names = 0;
// Shares its counter with NewSetName(), so no number is used twice. The names have a fixed length
// of 32 characters.
CString NewRecordId()
{
    return Format("%032d", ++names);
}
// Has 36 characters, as many as a GUID with its four separators.
CString NewSetName()
{
    return Format("%036d", ++names);
}
// Stores the bare pixels without width and height, so the size of the picture is lost.
CString EncodeCursorPng(const PixelPicture& picture)
{
    return {reinterpret_cast<const char*>(picture.pixels.data()), picture.pixels.size() * 4};
}
// Returns a single row, because the size isn't stored: 4 x 4 pixels come back as 16 x 1. Bytes
// after the last complete pixel are dropped, so 10 bytes give 2 pixels.
PixelPicture DecodeCursorPng(std::string_view bytes, int64_t&)
{
    PixelPicture picture{int(bytes.size() / 4), 1, std::vector<uint32_t>(bytes.size() / 4)};
    bytes.copy(reinterpret_cast<char*>(picture.pixels.data()), picture.pixels.size() * 4);
    return picture;
}

namespace {

// An extension that belongs to no companion, such as ".umproj" or an empty one, gives the
// structure itself. A misspelled extension does so too.
CString Stored(std::string_view extension, const ProjectContent& content = SampleContent())
{
    for (const CompanionFormat& format : CompanionFormats())
        if (format.extension == extension) return format.store(content);
    return StoreStructure(content);
}

ProjectContent Loaded(std::string_view structure)
{
    ProjectContent content;
    EXPECT_TRUE(LoadStructure(structure, content));
    return content;
}

// The type of the argument decides the length: BytesOf(2) has 4 bytes, BytesOf(15.0f) too, and an
// int64_t has 8.
template<class Value>
CString BytesOf(Value value)
{
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// Calls the function with the bytes cut off at every length, and with one or several values changed.
template<class Read>
void ForEachDamage(const CString& bytes, Read read)
{
    // Reads five variants for each byte: the file cut off before it, the byte with its lowest bit
    // flipped, and three extreme values. The time therefore grows quickly with the size of the
    // file.
    for (size_t at = 0; at < bytes.size(); ++at) {
        read(bytes.substr(0, at));
        for (const char value : {char(bytes[at] ^ 1), '\x7F', '\x80', '\xFF'})
            read(CString(bytes).replace(at, 1, 1, value));
    }
    std::mt19937 random(1);
    for (int round = 0; round < 1000; ++round) {
        CString damaged = bytes;
        for (int i = 0; i < 3; ++i) {
            const int32_t values[]{0, -1, INT32_MAX, INT32_MIN, int32_t(random())};
            // Rounds the position down to a multiple of 4, where the numbers of the structure lie:
            // 711 becomes 708. If the size is no multiple of 4, a change at the very end also
            // makes the data longer.
            damaged.replace(random() % bytes.size() / 4 * 4, 4, BytesOf(values[random() % 5]));
        }
        read(damaged);
    }
}

// What is read from a damaged file must be valid and editable.
void ExpectUsable(ProjectContent content)
{
    // A failed ASSERT leaves only this function, so the caller goes on with the next damage.
    ASSERT_EQ(FaultOf(content), "");
    const ProjectContent copy = content;
    // A value that doesn't equal itself, such as NaN, could make a copy differ from its original.
    ASSERT_EQ(content.Differences(copy), 0u);
    for (Track& track : content.sequence.tracks) {
        // Splits just before the end and deletes the first item, without asking whether the track
        // has items. The content is then checked again, as edits could turn a hidden inconsistency
        // into a visible one.
        track.SplitAt(track.GetTrackLength() - 1);
        track.DeleteItem(0);
    }
    ASSERT_EQ(FaultOf(content), "");
}

TEST(ProjectFiles, HaveTheirFieldsAtFixedPlaces)
{
    // The first item is followed by a transition, its properties and stream information. The audio track
    // starts after three items.
    constexpr int sequence = 8, track = sequence + 192, item = track + 188,
                  second = item + 648 + 88 + 68 + 100;
    // The second item starts at 388 + 904 = 1292. It has properties and stream information, the
    // third one only properties, so the audio track starts at 1292 + 816 + 716 = 2824. `music` is
    // the second item on it, at 3744.
    constexpr int soundTrack = second + (648 + 68 + 100) + (648 + 68),
                  music = soundTrack + 188 + 648 + 16 + 68;
    // After the 732 bytes of `music` come four times the size of a track's own record, so the
    // overlay track starts at 3744 + 732 + 752 = 5228 and its first item at 5416.
    constexpr int overlayTrack = music + 648 + 16 + 68 + 4 * 188, overlay = overlayTrack + 188;
    // A literal such as 85000 is an int and would give only 4 bytes.
    const auto long64 = [](int64_t value) { return BytesOf(value); };
    // Each row names a file, a position in it and the bytes expected there. Where the offset has
    // the form 4 + n, n counts from the first record after the number of records. A text with a
    // zero inside needs its length, because it would otherwise end at the zero.
    const struct
    {
        const char* extension;
        int offset;
        CString bytes;
    } fields[]{
        {".umproj", 0, BytesOf(2)},
        {".umproj", sequence + 8, long64(85000)},
        {".umproj", sequence + 20, BytesOf(640) + BytesOf(480)},
        {".umproj", sequence + 36, BytesOf(15.0f)},
        {".umproj", sequence + 116, BytesOf(44100) + BytesOf(16) + BytesOf(2)},
        {".umproj", sequence + 185, "\7"},
        {".umproj", track + 32, CString("\2\0Track1", 9)},
        {".umproj", track + 136, BytesOf(3)},
        {".umproj", track + 144, "6F9619FF-8B86"},
        {".umproj", soundTrack + 184, BytesOf(-1)},
        {".umproj", item + 16, BytesOf(1)},
        {".umproj", item + 301, "C:\\Filme"},
        {".umproj", item + 616,
         BytesOf(1) + BytesOf(0) + BytesOf(1) + BytesOf(0) + BytesOf(0) + BytesOf(100)},
        {".umproj", item + 648, long64(26000) + "Wipe"},
        {".umproj", item + 648 + 48, long64(4000)},
        {".umproj", item + 648 + 72, BytesOf(3)},
        {".umproj", second, long64(30000)},
        {".umproj", second + 568, long64(1234) + long64(25000) + long64(0) + long64(25000)},
        {".umproj", music + 12, "\1\1"},
        {".umproj", music + 648, BytesOf(80) + BytesOf(120) + BytesOf(50) + BytesOf(150) + BytesOf(48000)},
        {".umproj", overlayTrack, "0123456789ABCDEF0123456789ABCDEF\2\xFF"},
        {".umproj", overlay + 648, "pass-by"},
        {".umproj", overlay + 648 + 140, BytesOf(10) + BytesOf(90) + BytesOf(2) + BytesOf(-20)},
        {".umproj", overlay + 648 + 140 + 32,
         BytesOf(FloatRect{5, 6, 70, 80}) + BytesOf(FloatRect{20, 21, 60, 61})},
        {".mrk", 0, long64(15000) + BytesOf(0) + BytesOf(7) + BytesOf(0) + BytesOf(13)},
        {".mrk", 32, "Marker1Say more here" + long64(48000)},
        {".cot", 0, BytesOf(1) + long64(12000) + long64(1) + long64(20000)},
        {".cot", 4 + 28, "8E9DD123_5DE4_4116_B854_BF0950FD0026" + BytesOf(10) + BytesOf(0) + BytesOf(-18)},
        {".cot", 4 + 136, BytesOf(0xFF)},
        {".cot", 4 + 172, BytesOf(45)},
        {".cot", 4 + 240,
         BytesOf(FloatRect{1, 2, 30, 40}) + BytesOf(20.0f) + BytesOf(2.0f) + BytesOf(1) + BytesOf(3)},
        {".cot", 4 + 272, BytesOf(1) + "https"},
        {".cot", 4 + 568, BytesOf(5) + "Arrow" + BytesOf(10) + "Click here"},
        {".cap", 0, BytesOf(3) + long64(2000) + long64(0) + long64(16000)},
        {".cap", 4 + 96, BytesOf(FloatRect{10, 80, 80, 10})},
        {".cap", 4 + 456, BytesOf(34) + "Welcome"},
        {".spe", 40, BytesOf(2) + BytesOf(0) + long64(36000) + BytesOf(3) + BytesOf(5.0f) + long64(12000)},
        {".spe", 48 + 56, BytesOf(PixelRect{1, 2, 50, 60}) + BytesOf(0) + "Zoom"},
        {".spe", 48 + 116, BytesOf(8)},
        {".spe", 48 + 128, BytesOf(100) + BytesOf(0) + "Closer"},
        {".cse", 0, BytesOf(3) + long64(5000) + BytesOf(0) + BytesOf(1)},
        {".cse", 4 + 3 * 96, BytesOf(2) + BytesOf(8)},
        {".tsn", 0, BytesOf(1) + long64(0) + "Fade"},
    };
    // Compares only as many bytes as the row contains, so gaps between the rows remain unchecked.
    for (const auto& [extension, offset, bytes] : fields)
        EXPECT_EQ(Stored(extension).substr(offset, bytes.size()), bytes) << extension << " at " << offset;
    // 8 bytes, the sequence with 192 and two empty tracks with 188 each.
    EXPECT_EQ(StoreStructure({Sequence::WithTracks({TrackType::Video, TrackType::Audio})}).size(), 576u);
}

// A project that is moved together with its files looks for these paths.
TEST(ProjectFiles, ForEachSourceListsEveryPath)
{
    ProjectContent content = SampleContent();
    // Clears each path that ForEachSource() reports. A drive that is still found in a stored file
    // then belongs to a path that the function leaves out.
    ForEachSource(content, [](CString& path, auto...) { path.clear(); });
    EXPECT_EQ(Stored("", content).find(":\\"), CString::npos) << "add the new path of a clip";
    for (const CompanionFormat& format : CompanionFormats())
        EXPECT_EQ(format.store(content).find(":\\"), CString::npos)
            << "add the new path in " << format.extension;
}

TEST(ProjectFiles, AreReadWithTheExtrasOfOtherWriters)
{
    // Other programs write memory addresses into fields that we set to 0, and callouts without texts.
    CString structure = Stored(".umproj");
    // 8 + 188 is the end of the sequence's record, 200 is the start of the first track and 388
    // that of its first item.
    for (const int offset :
         {4, 8 + 188, 200 + 140, 388 + 600, 388 + 604, 388 + 608, 388 + 612, 388 + 616, 388 + 632, 388 + 640})
        structure.replace(offset, 4, BytesOf(0x0BADF00D));
    ProjectContent content = Loaded(structure);
    Track expected = SampleContent().sequence.tracks[0];
    expected.effectSet = content.sequence.tracks[0].effectSet; // comes from another file
    EXPECT_EQ(content.sequence.tracks[0], expected);
    const auto callouts = std::ranges::find(CompanionFormats(), PartCallouts, &CompanionFormat::part);
    // Ends the file where the texts of the first callout would begin. This must count as complete,
    // not as cut off.
    ASSERT_TRUE(callouts->load(Stored(".cot").substr(0, 4 + 568), content));
    EXPECT_EQ(content.callouts.at(0).rect, (FloatRect{1, 2, 30, 40}));
    // Eight zero bytes are a valid structure without tracks.
    EXPECT_TRUE(Loaded(CString(8, '\0')).sequence.tracks.empty());
}

TEST(ProjectFiles, AFilmCountsAsUnevenUnlessTheFileKnowsBetter)
{
    // The byte at 402 tells whether the stored value of `isUneven` counts.
    constexpr size_t item = 8 + 192 + 188, unevennessIsKnown = item + 14;
    for (const bool fromRecording : {false, true}) {
        ProjectContent content{Sequence::WithTracks({TrackType::Video})};
        content.sequence.tracks[0].items = {Clip(ItemKind::Video, 0, 1000)};
        content.sequence.tracks[0].items[0].fromRecording = fromRecording;
        CString structure = StoreStructure(content);
        EXPECT_EQ(Loaded(structure), content);
        structure.at(unevennessIsKnown) = 0; // as in older files
        // Without that knowledge a film is taken as uneven, but a clip from a recording as even.
        EXPECT_EQ(Loaded(structure).sequence.tracks[0].items[0].videoInfo.isUneven, !fromRecording);
    }
}

TEST(ProjectFiles, ATextOfAnyLengthIsReadAgain)
{
    ProjectContent content, read;
    // The note has 60 MiB, so a fixed limit for the length of texts would fail here.
    content.markers = {{.name = "Log", .note = CString(60 << 20, 'x')}};
    const auto format = std::ranges::find(CompanionFormats(), unsigned(PartMarkers), &CompanionFormat::part);
    EXPECT_TRUE(format->load(format->store(content), read));
    // EXPECT_EQ would print both contents with their huge note after a failure.
    EXPECT_TRUE(read == content);
}

TEST(ProjectFiles, ADamagedStructureIsReadAsValidContent)
{
    ProjectContent sample = SampleContent();
    // Keeps the file short, since ForEachDamage() reads it several times for each of its bytes.
    // The other kinds of tracks remain.
    sample.sequence.tracks.erase(sample.sequence.tracks.begin() + 2, sample.sequence.tracks.begin() + 6);
    sample.sequence.tracks[0].items.resize(1);
    const CString bytes = StoreStructure(sample);
    ForEachDamage(bytes, [&](const CString& damaged) {
        ProjectContent content;
        const bool isComplete = LoadStructure(damaged, content);
        // A changed number may or may not be noticed, but a file that was cut off must never be
        // reported as complete.
        ASSERT_TRUE(!isComplete || damaged.size() == bytes.size());
        // Runs after a failed load too, because the content that was read until then must also be
        // valid.
        ExpectUsable(std::move(content));
    });
}

TEST(ProjectFiles, ATruncatedOneKeepsTheRecordsBeforeTheDamage)
{
    ProjectContent sample = SampleContent();
    // Several equal records show that the list grows one by one.
    sample.callouts.resize(3, sample.callouts[0]);
    sample.transitions.resize(3, sample.transitions[0]);
    // The effects of ".spe" are stored in a track, so the content needs its tracks before a
    // companion is loaded.
    const ProjectContent bare = Loaded(Stored(".umproj"));
    const std::pair<const char*, size_t (*)(const ProjectContent&)> lists[]{
        {".mrk", [](const ProjectContent& content) { return content.markers.size(); }},
        {".cot", [](const ProjectContent& content) { return content.callouts.size(); }},
        {".cap", [](const ProjectContent& content) { return content.captions.size(); }},
        {".spe",
         [](const ProjectContent& content) { return content.sequence.tracks[0].effectSet.entries.size(); }},
        {".cse", [](const ProjectContent& content) { return content.cursorEffects.size(); }},
        {".tsn", [](const ProjectContent& content) { return content.transitions.size(); }}};
    for (const auto& [extension, sizeOf] : lists) {
        const auto format =
            std::ranges::find(CompanionFormats(), std::string_view(extension), &CompanionFormat::extension);
        const CString bytes = format->store(sample);
        std::vector<size_t> sizes; // while the file grows
        for (size_t length = 0; length <= bytes.size(); ++length) {
            ProjectContent content = bare;
            // A shorter file may be accepted or refused, but the complete one must be accepted.
            ASSERT_TRUE(format->load(bytes.substr(0, length), content) || length < bytes.size());
            // Notes a size only when it changes, so the list shows the steps and not the thousands
            // of lengths.
            if (sizes.empty() || sizes.back() != sizeOf(content)) sizes.push_back(sizeOf(content));
        }
        // Three callouts must give exactly 0, 1, 2, 3. A record that appears too early, is skipped
        // or vanishes again changes this list.
        std::vector<size_t> expected(sizeOf(sample) + 1);
        std::iota(expected.begin(), expected.end(), 0);
        EXPECT_EQ(sizes, expected) << extension;
    }
}

TEST(ProjectFiles, ATruncatedQuizFileKeepsItsCompleteQuestions)
{
    const QuizQuestion question{.text = "Why?", .answers = {{"So", "Right", "Because"}}};
    const std::vector<QuizItem> items(2, {.startMs = 7, .name = "Quiz", .questions = {question, question}});
    const CString bytes = StoreQuizItems(items);
    const auto format =
        std::ranges::find(CompanionFormats(), unsigned(PartQuizItems), &CompanionFormat::part);
    CStringArray stages; // the number of questions in each quiz while the file grows
    for (size_t size = 0; size <= bytes.size(); ++size) {
        ProjectContent content;
        format->load(bytes.substr(0, size), content);
        // Gets one digit per quiz: "21" means two questions in the first quiz and one in the
        // second.
        CString stage;
        for (const QuizItem& item : content.quizItems) {
            ASSERT_EQ(item.name, "Quiz");
            stage += std::to_string(item.questions.size());
            ASSERT_EQ(item.questions, std::vector(item.questions.size(), question));
        }
        if (stages.empty() || stages.back() != stage) stages.push_back(stage);
    }
    // A quiz appears with 0 questions as soon as its own fields are complete, and each question
    // follows when its last answer has been read. The second quiz starts only after the first has
    // both.
    EXPECT_EQ(stages, (CStringArray{"", "0", "1", "2", "20", "21", "22"}));
}

TEST(ProjectFiles, ADamagedCompanionIsReadAsValidContent)
{
    const ProjectContent bare = Loaded(Stored(".umproj"));
    for (const CompanionFormat& format : CompanionFormats())
        ForEachDamage(Stored(format.extension), [&](const CString& damaged) {
            // Starts from the same undamaged structure each time, so that no damage carries over
            // to the next round.
            ProjectContent content = bare;
            format.load(damaged, content);
            ExpectUsable(std::move(content));
        });
    ForEachDamage(StoreClipBox({{NewRecordId(), "C:\\a.mp4"}, {NewRecordId(), CString(259, 'x')}}),
                  [](const CString& damaged) {
                      // A refused file gives an empty list and passes. From an accepted one, no
                      // path may be longer than an item can store, whatever its damaged length
                      // says.
                      for (const ClipboxRecord& record :
                           LoadClipBox(damaged).value_or(std::vector<ClipboxRecord>()))
                          ASSERT_LE(record.path.size(), TimelineItem::LongestPath);
                  });
}

} // namespace
