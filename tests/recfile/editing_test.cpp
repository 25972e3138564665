#include <set>

#include "common/system/process.h"
#include "common/files/downloaded.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "recfile/data/datacipher.h"
#include "recfile/quiz/quizfile.h"
#include "recfile/editing/recordingedit.h"
#include "recfile/recordingdocument.h"
#include "recfile/recordinginfo.h"
#include "recfile/editing/recordingjoiner.h"
#include "recfile/editing/recordingpassword.h"
#include "recfile/editing/selfplayingexe.h"
#include "recfile/stored/segments.h"
#include "recfile/writing/recordingrewrite.h"
#include "recfile/writing/soundpart.h"
#include "spare/recfile/framepicture.h"
#include "spare/recfile/headerprotection.h"
#include "tests/recfile/recordingtest.h"
#include "tests/support/otherprogram.h"
#include "tests/support/media.h"

namespace {

using RecordingEditing = RecordingTest;

const std::vector<QuizItem> quiz = {
    {.startMs = 5'000'000'000,
     .kind = QuizItem::Quiz,
     .answerType = FillingAnswer,
     .name = "Prüfung",
     .numbering = 5,
     .feedback = CString(70000, 'f'),
     .feedbackAfterAll = true,
     .questions = {{}, {"Why?", SimpleAnswer, 3, "Well", true, {{"So", CString(127, 'x'), "Because"}, {}}}}},
    {}};

TEST_F(RecordingEditing, JoinsRecordingsWithDifferentProperties)
{
    const HCURSOR beam = LoadCursorW(nullptr, IDC_IBEAM), hand = LoadHandCursor();
    ASSERT_TRUE(TestRecording({.seconds = 1, .sampleRate = 0, .cursor = beam}).Write(In("a.wqz")));
    ASSERT_TRUE(TestRecording({.firstNumber = 100, .sampleRate = 22050, .channels = 1, .cursor = hand})
                    .Write(In("b.wqz")));
    ASSERT_TRUE(
        TestRecording(
            {.seconds = 1, .width = 400, .height = 300, .rate = 10, .firstNumber = 500, .codec = Mp3Sound})
            .Write(In("c.wqn")));
    RecordingJoiner joiner;
    joiner.Begin(path);
    ASSERT_TRUE(joiner.Add(In("a.wqz")) && joiner.Add(In("b.wqz"), 1240, 3000) && joiner.Add(In("c.wqn")) &&
                joiner.Add(In("a.wqz"), 960) && joiner.Finish());

    std::vector<int> wanted = Counting(0, 25);
    for (int frame = 31; frame < 75; ++frame) wanted.push_back(100 + frame);
    for (int frame = 0; frame < 25; ++frame) wanted.push_back(500 + frame * 10 / 25);
    wanted.push_back(24);
    EXPECT_EQ(wanted, RecordedNumbers(path));
    ExpectClicks({1260, 2260, 3260}, RecordedClicks(path));
    RecordingReader reader, second;
    ASSERT_TRUE(reader.Open(path) && second.Open(In("b.wqz")));
    for (const auto& [frame, shape] : {std::pair{0, 0}, {30, 1}, {80, -1}, {94, 0}})
        EXPECT_EQ(shape, reader.DecodeFrame(frame).marks.cursor.shape) << frame;
    EXPECT_TRUE(second.overlays->cursors.at(0).picture == reader.overlays->cursors.at(1).picture);
}

TEST_F(RecordingEditing, AnInterruptionOnlyLeavesDraftsOfTheSound)
{
    ASSERT_TRUE(TestRecording({.seconds = 2, .codec = Mp3Sound}).Write(In("a.wqz")));
    ASSERT_TRUE(TestClip({.seconds = 2, .options = "-vn"}).Write(In("music.mp3")));
    ASSERT_TRUE(SetBackgroundMusic(In("a.wqz"), In("music.mp3")));
    const CString temp = TempFolderOr({});
    const CStringArray before = ListFilesInFolder(temp);
    for (const bool splicesMp3 : {false, true}) {
        std::set<CString> made;
        const auto look = [&](double) {
            for (const CString& name : ListFilesInFolder(temp))
                if (!std::ranges::count(before, name)) made.insert(name);
            return true;
        };
        RecordingJoiner joiner;
        joiner.splicesMp3 = splicesMp3;
        joiner.Begin(path);
        ASSERT_TRUE(joiner.Add(In("a.wqz")) && look(0) && joiner.Finish(look));
        EXPECT_EQ(made.size(), 2u) << "the recording's own sound and the music";
        for (const CString& name : made) EXPECT_TRUE(name.starts_with("~vestrel")) << name;
    }
}

// A player draws the text of a recording over all of its pictures.
TEST_F(RecordingEditing, JoinedRecordingsKeepTheirOwnTexts)
{
    const auto record = [&](const CString& name, const char* background, int firstNumber) {
        if (background)
            WriteProfileStrings(In(name) + ".ini", "UserInfoEdit",
                                {{"xianshiwenzi", "1"},
                                 {"shuipingjuli", "1000"},
                                 {"chuizhijuli", "100"},
                                 {"shifouxianshiwenzibeijingse", "1"},
                                 {"beijingse", background},
                                 {"xianshineirong", "."}});
        ASSERT_TRUE(TestRecording({.seconds = 1, .firstNumber = firstNumber, .player = {{"putong", "1"}}})
                        .Write(In(name)));
    };
    record("red.wqz", "255", 0);
    record("blue.wqz", "16711680", 0);
    record("plain.wqz", nullptr, 0);
    const auto colorAt = [](const CString& file, int frame) {
        RecordingReader reader;
        Gdiplus::Color color;
        if (reader.Open(file) && reader.Seek(frame, true)) reader.RenderFrame()->GetPixel(310, 4, &color);
        return color.GetValue();
    };
    const CStringArray sources{In("red.wqz"), In("blue.wqz"), In("plain.wqz")};
    RecordingJoiner joiner;
    joiner.Begin(path, sources);
    for (const CString& source : sources) ASSERT_TRUE(joiner.Add(source));
    ASSERT_TRUE(joiner.Finish());
    for (int i = 0; i < 3; ++i) EXPECT_EQ(colorAt(path, 25 * i + 10), colorAt(sources[i], 10)) << sources[i];
    EXPECT_NE(colorAt(path, 10), colorAt(path, 35));

    joiner.Begin(path, {In("red.wqz"), In("red.wqz")});
    ASSERT_TRUE(joiner.Add(In("red.wqz")) && joiner.Add(In("red.wqz")) && joiner.Finish());
    RecordingReader reader;
    ASSERT_TRUE(reader.Open(path));
    EXPECT_TRUE(reader.overlays->caption.showText) << "the same text isn't drawn into the pictures";
    EXPECT_EQ(colorAt(path, 30), colorAt(In("red.wqz"), 5));
}

TEST_F(RecordingEditing, KeysLeaveWithTheirFrames)
{
    RecordingWriter writer;
    ASSERT_TRUE(writer.Open(RecordingParams(In("typed.wqz"), 64, 32, 10)));
    const std::vector<uint32_t> pixels(64 * 32);
    for (int i = 0; i < 3; ++i) {
        Gdiplus::Bitmap typed(10 + i, 10, PixelFormat32bppARGB);
        ASSERT_TRUE(writer.AddFrame(pixels.data(), 64 * 4, {}, writer.AddKeyPicture(typed)));
    }
    ASSERT_TRUE(writer.Close());
    const auto widths = [&](int64_t startMs, int64_t endMs) {
        EXPECT_TRUE(CopyRecordingRangeByPath(path, In("typed.wqz"), startMs, endMs));
        RecordingReader reader;
        std::vector<int> all;
        if (reader.Open(path))
            for (const PixelPicture& key : reader.overlays->keys) all.push_back(key.width);
        EXPECT_EQ(reader.DecodeFrame(reader.video.frameCount - 1).marks.key, int(all.size()) - 1);
        return all;
    };
    EXPECT_EQ(widths(0, 300), (std::vector{10, 11, 12}));
    EXPECT_EQ(widths(100, 200), std::vector{11});
}

// The voice clicks at 500 ms of each second, and the music 200 ms later.
TEST_F(RecordingEditing, KeepsVoiceAndMusicApart)
{
    const CString music = In("music.mp3"), other = In("other.mp3");
    for (const auto& [file, delay] : {std::pair(music, 200), {other, 300}})
        ASSERT_EQ(0, RunFFmpeg(Format(
                         "-f lavfi -i \"aevalsrc='0.8*between(mod(t,1),%g,%g)*cos(2*PI*1000*t)':s=44100"
                         ":d=4\" -ac 2 \"%s\"",
                         0.5 + delay / 1000.0, 0.505 + delay / 1000.0, file.c_str())));
    const auto clicksOf = [&](bool ofMusic) {
        RecordingDocument document;
        std::vector<int16_t> samples;
        if (!document.Open(path)) return std::vector<double>();
        const int stream = FindSound(document.Streams(), ofMusic);
        if (stream < 0) return std::vector<double>();
        document.GetAudio(document.Streams()[stream].streamIndex, 0, 10000, samples);
        const AudioStreamInfo& own = document.Streams().front();
        return ClickTimes(samples, own.sampleRate, own.channels);
    };
    for (const int codec : {PcmSound, Mp3Sound}) {
        SCOPED_TRACE(codec);
        ASSERT_TRUE(TestRecording({.seconds = 2, .sampleRate = 22050, .channels = 1, .codec = codec})
                        .Write(In("a.wqz")));
        ASSERT_TRUE(TestRecording({.seconds = 2, .codec = Mp3Sound}).Write(In("b.wqz")));
        ASSERT_TRUE(SetBackgroundMusic(In("a.wqz"), music));
        ASSERT_TRUE(CopyRecordingRangeByPath(path, In("a.wqz"), 1000, 2000));
        ExpectClicks({500}, clicksOf(false));
        ExpectClicks({700}, clicksOf(true));

        RecordingJoiner joiner;
        joiner.splicesMp3 = codec == Mp3Sound;
        joiner.Begin(path);
        for (const char* name : {"b.wqz", "a.wqz", "b.wqz"}) ASSERT_TRUE(joiner.Add(In(name)));
        ASSERT_TRUE(joiner.Finish());
        ExpectClicks({500, 1500, 2500, 3500, 4500, 5500}, clicksOf(false));
        ExpectClicks({2700, 3700}, clicksOf(true));

        // Another song replaces the first one, and another voice only the first voice.
        ASSERT_TRUE(SetBackgroundMusic(path, other));
        ExpectClicks({500, 1500, 2500, 3500, 4500, 5500}, clicksOf(false));
        ExpectClicks({800, 1800, 2800, 3800}, clicksOf(true));
        ASSERT_TRUE(ReplaceAudioSegment(path, music));
        ExpectClicks({700, 1700, 2700, 3700}, clicksOf(false));
        ExpectClicks({800, 1800, 2800, 3800}, clicksOf(true));
    }
}

TEST_F(RecordingEditing, ReplacesTheSourceByItsCutUnlessStopped)
{
    ASSERT_TRUE(TestRecording({.rate = 30, .codec = Mp3Sound}).Write(path));
    RecordingJoiner joiner;
    joiner.progress = [](double done) { return done < 0.5; };
    joiner.Begin(path);
    EXPECT_FALSE(joiner.Add(path) || joiner.Finish());
    EXPECT_FALSE(CopyRecordingRangeByPath(path, path, 4000, 5000));
    EXPECT_EQ(120, GetRecordingLength(true, path));

    ASSERT_TRUE(CopyRecordingRangeByPath(path, path, 1033, 3000));
    EXPECT_EQ(Counting(31, 59), RecordedNumbers(path));
    ExpectClicks({467, 1467}, RecordedClicks(path));
    EXPECT_EQ(1u, Files().size());
}

TEST_F(RecordingEditing, AppendsAfterThePicturesAndTheSound)
{
    ASSERT_TRUE(TestRecording({.seconds = 1, .sampleRate = 22050}).Write(path));
    CaptureParams params = RecordingParams(path, 64, 64, 5);
    params.continueFile = true;
    RecordingWriter writer;
    const std::vector<int16_t> sound = TestClipSound(44100, 1, 1000);
    ASSERT_TRUE(writer.Open(params) && writer.BeginAudio(44100, 1) &&
                writer.WriteAudio(sound.data(), sound.size() * 2));
    for (int frame = 25; frame < 50; ++frame)
        writer.AddFrame(TestClipPicture(frame, 320, 240).data(), 320 * 4);
    ASSERT_TRUE(writer.Close());
    EXPECT_EQ(Counting(0, 50), RecordedNumbers(path));
    ExpectClicks({500, 1500}, RecordedClicks(path));
}

TEST_F(RecordingEditing, APasswordAndChangesWorkInsideASelfPlayingFileToo)
{
    const CString exe = In("film.exe"), stub = GetModuleFolder() + "\\startedprogram.exe",
                  other = In("other.dat");
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path) && WriteQuizItems(In("a.sqz"), quiz));
    ASSERT_TRUE(AppendQuizTrailer(path, In("a.sqz")) && ReplaceWholeFile(other, "neighbour"));
    EXPECT_FALSE(BuildSelfPlayingExe(exe, {path, In("missing")}, stub) || FileExists(exe));
    EXPECT_FALSE(LocateRecording(stub) || ProtectRecording(stub, "pw"));
    ASSERT_TRUE(BuildSelfPlayingExe(exe, {other, path, other}, stub));

    for (const CString& file : {path, exe}) {
        const size_t base = LocateRecording(file).value().position;
        ExpectClicks({500}, RecordedClicks(file));
        const CString before = Content(file);
        ASSERT_TRUE(ProtectRecordingHeader(file, "geheim"));
        EXPECT_FALSE(ProtectRecording(file, "again"));
        const CString after = Content(file);
        EXPECT_EQ(2, IntAt(after, base));
        EXPECT_TRUE(before.substr(0, base) == after.substr(0, base) &&
                    before.substr(base + 1028) == after.substr(base + 1028));
        EXPECT_EQ(1000, GetRecordingDuration(file));

        EXPECT_FALSE(SetRecordingHeadText(file, "wrong", "text"));
        ASSERT_TRUE(SetRecordingHeadText(file, "geheim", "© us"));
        ASSERT_TRUE(
            SetRecordingPlayerWindow(file, "geheim", {.title = CString(99, 't') + "ä", .imageFile = other}));
        EXPECT_EQ(RecordingError::NeedsPassword, CheckRecordingPassword(file));
        EXPECT_EQ(RecordingError::WrongPassword, CheckRecordingPassword(file, "Geheim"));
        EXPECT_EQ(Counting(0, 25), RecordedNumbers(file, "geheim"));
        RecordingReader reader;
        ASSERT_TRUE(reader.Open(file, "geheim"));
        EXPECT_EQ("© us", FieldText(reader.header.headText));
        EXPECT_EQ(CString(99, 't'), FieldText(reader.overlays->player.title));
        std::vector<QuizItem> items;
        EXPECT_TRUE(ReadRecordingQuiz(file, items, "geheim") && items == quiz);
    }
    const CString bytes = Content(exe);
    EXPECT_EQ("neighbour", bytes.substr(IntAt(bytes, bytes.size() - 16 - 8), 9)) << "the last file has moved";
    const CHandle started = RunCommandLine(exe, {"write", In("said.txt"), "started"});
    WaitForSingleObject(started, INFINITE);
    EXPECT_EQ("started\n", Content(In("said.txt")));
}

TEST_F(RecordingEditing, ASignedSelfPlayingFileKeepsItsRecording)
{
    const CString exe = In("film.exe");
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path));
    ASSERT_TRUE(BuildSelfPlayingExe(exe, {path}, GetModuleFolder() + "\\startedprogram.exe"));
    const auto place = LocateRecording(exe);
    ASSERT_TRUE(place);

    // Signing fills the file up to a multiple of 8, appends the signature and notes its place in the header.
    CString bytes = Content(exe);
    bytes.resize((bytes.size() + 7) / 8 * 8);
    const uint32_t signature[2]{uint32_t(bytes.size()), 1000};
    const auto header = reinterpret_cast<const IMAGE_NT_HEADERS64*>(&bytes[IntAt(bytes, 0x3C)]);
    const auto& entry = header->OptionalHeader.DataDirectory[IMAGE_DIRECTORY_ENTRY_SECURITY];
    std::memcpy(bytes.data() + (reinterpret_cast<const char*>(&entry) - bytes.data()), signature,
                sizeof signature);
    bytes += CString(1000, 's');
    ASSERT_TRUE(ReplaceWholeFile(exe, bytes));
    const auto signedPlace = LocateRecording(exe);
    ASSERT_TRUE(signedPlace);
    EXPECT_EQ(signedPlace->position, place->position);
    EXPECT_EQ(Counting(0, 25), RecordedNumbers(exe));
}

TEST_F(RecordingEditing, APasswordCanEncryptEverything)
{
    const CString exe = In("film.exe"), stub = GetModuleFolder() + "\\startedprogram.exe",
                  other = In("other.dat");
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path) && ReplaceWholeFile(other, "neighbour"));
    ASSERT_TRUE(BuildSelfPlayingExe(exe, {other, path, other}, stub));
    const CStringArray files = Files();
    for (const CString& file : {path, exe}) {
        const CString before = Content(file);
        const size_t base = LocateRecording(file)->position, bytes = LocateRecording(file)->bytes;
        ASSERT_TRUE(ProtectRecording(file, "geheim"));
        EXPECT_FALSE(ProtectRecording(file, "geheim"));
        const CString after = Content(file);
        ASSERT_EQ(before.size(), after.size());
        EXPECT_TRUE(before.substr(0, base) == after.substr(0, base) &&
                    before.substr(base + bytes) == after.substr(base + bytes));
        size_t same = 0;
        for (size_t i = base; i < base + bytes; ++i) same += before[i] == after[i];
        EXPECT_LT(same, bytes / 100);
        EXPECT_EQ(0, GetRecordingDuration(file));

        EXPECT_EQ(RecordingError::NeedsPassword, CheckRecordingPassword(file));
        EXPECT_EQ(RecordingError::WrongPassword, CheckRecordingPassword(file, "Geheim"));
        EXPECT_EQ(Counting(0, 25), RecordedNumbers(file, "geheim"));
        ASSERT_TRUE(SetRecordingHeadText(file, "geheim", "© us"));
        EXPECT_EQ(CString::npos, Content(file).find("© us"));
        EXPECT_EQ(RecordingError::NeedsPassword, CheckRecordingPassword(file));
        EXPECT_EQ(0, GetRecordingDuration(file)) << "everything is still encrypted";
        RecordingReader reader;
        ASSERT_TRUE(reader.Open(file, "geheim"));
        EXPECT_EQ("© us", FieldText(reader.header.headText));
        EXPECT_EQ(Counting(0, 25), RecordedNumbers(file, "geheim"));
    }
    EXPECT_EQ(files, Files());
}

// The player of an earlier version would say that there is nothing to play.
TEST_F(RecordingEditing, AnEncryptedSelfPlayingFileGetsTheGivenPlayer)
{
    const CString exe = In("film.exe"), player = GetModuleFolder() + "\\startedprogram.exe",
                  former = In("former"), other = In("other.dat");
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path) && ReplaceWholeFile(other, "neighbour"));
    const CString plain = Content(path);
    for (const size_t formerBytes : {100, 5'000'000}) {
        ASSERT_TRUE(ReplaceWholeFile(former, CString(formerBytes, 'f')));
        ASSERT_TRUE(BuildSelfPlayingExe(exe, {other, path, other}, former));
        const CString before = Content(exe);
        EXPECT_FALSE(ProtectRecording(exe, "geheim", {}, In("missing.exe")));
        EXPECT_TRUE(Content(exe) == before);
        ASSERT_TRUE(ProtectRecording(exe, "geheim", {}, player));
        const CString after = Content(exe), program = Content(player);
        EXPECT_TRUE(after.starts_with(program + "neighbour"));
        EXPECT_EQ(after.size() - program.size(), before.size() - formerBytes);
        EXPECT_EQ("neighbour", after.substr(IntAt(after, after.size() - 16 - 8), 9));
        EXPECT_EQ(Counting(0, 25), RecordedNumbers(exe, "geheim"));
        EXPECT_EQ(RecordingError::NeedsPassword, CheckRecordingPassword(exe));
        // A change encrypts it again.
        ASSERT_TRUE(SetRecordingHeadText(exe, "geheim", "us", {}, former));
        EXPECT_TRUE(Content(exe).starts_with(CString(formerBytes, 'f') + "neighbour"));
        EXPECT_EQ(Content(exe).size(), before.size());
        EXPECT_EQ(Counting(0, 25), RecordedNumbers(exe, "geheim"));
    }
    ASSERT_TRUE(ProtectRecording(path, "geheim", {}, player));
    EXPECT_EQ(Content(path).size(), plain.size()) << "a recording without a player gets none";
}

// The content of an encrypted file of earlier versions, whose key is the password itself.
CString EncryptedLikeBefore(CString bytes, const CString& password)
{
    constexpr size_t lead = 4, bodyAt = lead + ProtectedHeadBytes + 4;
    bytes.replace(0, lead, BytesOf(2));
    bytes.replace(lead, ProtectedHeadBytes,
                  DataCipher::EncipherBuffer(password, bytes.substr(lead, ProtectedHeadBytes)).value());
    bytes.replace(bodyAt - 4, 4, "VRF2");
    return bytes.replace(
        bodyAt, CString::npos,
        DataCipher::EncipherPart(password, bytes.substr(bodyAt), bytes.substr(0, bodyAt)).value());
}

TEST_F(RecordingEditing, PasswordsCannotBeTriedWithTheirBareText)
{
    const CString other = In("b.wqz"), former = In("c.wqz"), password(40, 'x');
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path));
    const CString plain = Content(path);
    ASSERT_TRUE(ReplaceWholeFile(other, plain) &&
                ReplaceWholeFile(former, EncryptedLikeBefore(plain, password)));
    ASSERT_TRUE(ProtectRecording(path, password) && ProtectRecording(other, password));
    const CString one = Content(path), two = Content(other);
    const CString head = DataCipher::DecipherBuffer(password, one.substr(4, 1024)).value();
    EXPECT_EQ(head.find("VestrelRecording"), CString::npos);
    size_t same = 0;
    for (size_t i = 0; i < one.size(); ++i) same += one[i] == two[i];
    EXPECT_LT(same, one.size() / 100) << "a table of keys would open both";
    EXPECT_EQ(RecordingError::WrongPassword, CheckRecordingPassword(path, password.substr(1)));
    EXPECT_EQ(Counting(0, 25), RecordedNumbers(path, password));

    EXPECT_EQ(RecordingError::NeedsPassword, CheckRecordingPassword(former));
    EXPECT_EQ(Counting(0, 25), RecordedNumbers(former, password));
    ASSERT_TRUE(SetRecordingHeadText(former, password, "us"));
    EXPECT_EQ(Content(former).substr(1028, 4), one.substr(1028, 4)) << "a change brings the better key";
    EXPECT_EQ(Counting(0, 25), RecordedNumbers(former, password));
}

TEST_F(RecordingEditing, AChangedDownloadStaysMarked)
{
    const CString mark = "[ZoneTransfer]\r\nZoneId=3\r\n";
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path));
    ASSERT_TRUE(WriteFileAt(path + ":Zone.Identifier", mark.data(), mark.size()));
    const std::function<bool()> changes[]{[&] { return SetRecordingHeadText(path, "", "us"); },
                                          [&] { return ProtectRecording(path, "pw"); }};
    for (const auto& change : changes) {
        EXPECT_TRUE(change());
        // Under Wine, the mark is a separate file and keeps the name that the new version had at first.
        const CString first = PartFile::NameFor(path);
        EXPECT_TRUE(IsDownloaded(first));
        ForceDeleteFile(first + ":Zone.Identifier");
    }
}

TEST_F(RecordingEditing, AnEncryptedRecordingIsNeverOnTheDiskInAReadableForm)
{
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path));
    ASSERT_TRUE(ReplaceWholeFile(path, Content(path) + CString(20 << 20, 'x'))); // takes a while to encrypt
    ASSERT_TRUE(ProtectRecording(path, "pw"));
    CString readable;
    {
        const CThread otherUser([&](std::stop_token stop) {
            while (!stop.stop_requested())
                for (const CString& name : Files())
                    if (CheckRecordingPassword(In(name)) == RecordingError::None) readable = name;
        });
        EXPECT_TRUE(SetRecordingHeadText(path, "pw", "us"));
    }
    EXPECT_EQ(readable, "");
}

// It may be meant for somebody else.
TEST(StoredBlocks, DontContainATextThatIsSwitchedOff)
{
    StoredBlocks blocks;
    SetFieldText(blocks.caption.text, "For Miller Ltd");
    for (const bool isShown : {true, false}) {
        blocks.caption.showText = isShown;
        EXPECT_EQ(StoreBlocks(blocks).find("Miller") != CString::npos, isShown);
    }
}

TEST_F(RecordingEditing, QuizzesAreReadFromTheirFileTheBlockAndTheTrailer)
{
    const CString sqz = In("a.sqz");
    std::vector<QuizItem> written = quiz, items;
    written[0].questions.emplace_back();
    written[0].questions[1].answers[0].feedback += "ä";
    ASSERT_TRUE(WriteQuizItems(sqz, written) && ReadQuizItems(sqz, items));
    EXPECT_TRUE(quiz == items) << "without the last question, which has no text";
    const CString bytes = Content(sqz);
    EXPECT_EQ(2, IntAt(bytes, 4 + 156));
    EXPECT_EQ("Prüfung", bytes.substr(4 + 168 + 4, 8));
    for (const size_t count : {0, 4 + 156, 4 + 168})
        for (const int32_t wrong : {-1, INT32_MAX, 1001})
            EXPECT_FALSE(LoadQuizItems(CString(bytes).replace(count, 4, BytesOf(wrong))))
                << count << " " << wrong;

    const auto recorded = [&] {
        items.clear();
        ReadRecordingQuiz(path, items);
        return items;
    };
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path) &&
                CreateHardLinkW(Wide(In("link.wqz")).c_str(), Wide(path).c_str(), nullptr) &&
                AppendQuizTrailer(path, sqz));
    EXPECT_TRUE(IsSameFile(path, In("link.wqz"))) << "there may be no room for a copy of a long recording";
    EXPECT_TRUE(quiz == recorded());
    {
        const OtherProgram scanner = OtherProgram::Holding(path, Sharing::Player, 1500);
        ASSERT_TRUE(AppendQuizTrailer(path, In("missing.sqz")));
    }
    EXPECT_TRUE(recorded().empty());
    EXPECT_EQ(IntAt(Content(path), 788) + 4u, Content(path).size());
    RecordingRewrite rewrite;
    ASSERT_TRUE(rewrite.Open(path));
    rewrite.blocks.quiz = bytes;
    ASSERT_TRUE(rewrite.Save());
    EXPECT_TRUE(quiz == recorded());
}

TEST_F(RecordingEditing, SavesAFrameAsABitmapFile)
{
    ASSERT_TRUE(TestRecording{.seconds = 1}.Write(path) && SaveRecordingFrameBmp(path, 17, In("a.bmp")));
    EXPECT_EQ(std::vector{17}, FrameNumbers(In("a.bmp")));
    EXPECT_EQ("bgr24", ProbeText(In("a.bmp"), "v", "stream=pix_fmt"));
    EXPECT_FALSE(SaveRecordingFrameBmp(path, 25, In("b.bmp")));
}

} // namespace
