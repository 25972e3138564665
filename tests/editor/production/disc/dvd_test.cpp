/*
 * Runs the DVD step and the DVD page of the production wizard with tools whose behaviour is set by
 * an order text, and checks the files left in the output folder, the tools' journal and the
 * message to the user. The tests of the step put a film into a project, start the step through the
 * fixture's job and fetch the outcome with Result. An order stays in force until the next one,
 * which also empties the journal. The tests of the wizard need a DiscTools object before they go
 * to the DVD page.
 */
#include "editor/production/disc/dvdstep.h"

#include <gmock/gmock.h>
#include <regex>

#include "common/files/drives.h"
#include "common/files/fileaccess.h"
#include "common/system/process.h"
#include "editor/production/disc/dvdformats.h"
#include "editor/production/disc/resource.h"
#include "editor/render/export/productions.h"
#include "editor/resource.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "spare/common/process.h"
#include "tests/editor/production/disc/disctools.h"
#include "tests/editor/production/wizarduser.h"
#include "tests/editor/render/projectfixture.h"
#include "tests/support/fulldisk.h"
#include "tests/support/heldfolder.h"
#include "tests/support/media.h"
#include "tests/support/outside.h"
#include "tests/support/waiting.h"

using testing::HasSubstr;
using testing::StartsWith;

namespace {

struct DiscFixture : ProjectFixture
{
    // The project gets the size and rate of its film, and the whole film is appended in
    // milliseconds: 0.4 seconds become the range from 0 to 400.
    explicit DiscFixture(const TestClip& film = {.seconds = 0.4})
        : ProjectFixture(film.width, film.height, float(std::atof(film.rate.c_str())))
    {
        Append(Source("film.mp4", film), 0, int64_t(film.seconds * 1000));
    }
    // Replaces the step of an earlier start, which the work refers to through this fixture. The
    // earlier result must therefore have been fetched before the next start.
    bool Start(ExportSettings choices)
    {
        choices.outputFolder = Folder();
        step.emplace(WithTitleVideo(choices));
        return job.RunWork([this](const Production& production) { step->Run(production); });
    }
    // Not all tools understand such a path, so they only get names in this folder.
    CString Folder() const { return output.path + "\\Jürgen's discs & more"; }
    // Returns the names of the files in the folder, without the time in them.
    CString Left() const
    {
        CString left = ListSubfolders(Folder()).empty() ? "" : "folder";
        for (const CString& name : ListFilesInFolder(Folder())) left += GetFileExtension(name);
        return left;
    }
    // Static, so that the tests of the wizard can call it without a fixture. The second asterisk
    // also finds names that go on after ".vob", such as an image named after its video.
    static int LargeTemporaryFiles() { return CountMatchingFiles(Places().TempFolder() + "\\*.vob*"); }

    DiscTools tools;
    std::optional<DvdStep> step;
};

class DvdWizard : public WizardUser
{
protected:
    // Needs a DiscTools object that already exists, because without the tools the wizard has no
    // IDC_KIND_DISK button to press.
    void GoToDvdPage()
    {
        Open();
        Press(IDC_KIND_DISK);
        Press(IDC_WIZARD_NEXT);
    }
};

} // namespace

TEST(Dvd, DebiansToolsMakeAnImageWhoseTitleIsTheFilm)
{
    const struct
    {
        TestClip film;
        int standard, aspect;
        const char* streams;
        int attributes; // the attributes of the title in the DVD's table
    } cases[]{{{.seconds = 2}, 1, 1, "mpeg2video 720 576 4:3 25/1 ac3 48000", 0x10},
              {{.seconds = 2, .height = 180, .rate = "29.97", .sampleRate = 0},
               0,
               0,
               "mpeg2video 720 480 16:9 30000/1001  ",
               0x0C}};
    for (const auto& [film, standard, aspect, streams, attributes] : cases) {
        DiscFixture fixture(film);
        fixture.tools.Order("real");
        const ExportResult result = fixture.Result(fixture.Start({.dvdLabel = "My \"tour\" & more",
                                                                  .dvdAspect = aspect,
                                                                  .dvdTvStandard = standard,
                                                                  .dvdMakeImage = true}));
        ASSERT_EQ(result.outcome, ExportResult::Done) << result.message;
        const CString image = fixture.step->Result(), title = fixture.OutputPath("title.vob");
        // The quotation marks and the ampersand must get through the command line of the tool
        // unchanged.
        EXPECT_THAT(OutputOfOutside({"isoinfo", "-d", "-i", image}),
                    HasSubstr("Volume id: My \"tour\" & more\n"));
        EXPECT_NE(ReadWholeFile(image)->find("NSR02"), CString::npos) << "players need UDF";
        const auto extract = [&](const CString& name) {
            // Names in an ISO 9660 image end with a version number, hence the ";1".
            return OutputOfOutside({"isoinfo", "-i", image, "-x", "/VIDEO_TS/" + name + ";1"});
        };
        EXPECT_TRUE(extract("VIDEO_TS.IFO").starts_with("DVDVIDEO-VMG"));
        // The mask keeps bits 2 to 5, which differ between the two cases: 0x10 is bit 4 alone,
        // 0x0C is bits 2 and 3. The other bits of the byte are not compared.
        EXPECT_EQ(extract("VTS_01_0.IFO").at(0x200) & 0x3C, attributes);

        EXPECT_TRUE(ReplaceWholeFile(title, extract("VTS_01_1.VOB")));
        CString read = ProbeText(title, "v", "stream=codec_name");
        // A film without sound gives an empty text for both audio entries, but their separators
        // are still added. That is why the expected text of the second case ends with two spaces.
        for (const auto& [stream, entry] : {std::pair("v", "width"),
                                            {"v", "height"},
                                            {"v", "display_aspect_ratio"},
                                            {"v", "r_frame_rate"},
                                            {"a", "codec_name"},
                                            {"a", "sample_rate"}})
            read += " " + ProbeText(title, stream, CString("stream=") + entry);
        EXPECT_EQ(read, streams);
        // Two seconds at 25 frames a second are 50 frames; at 30000/1001 they are 59.94, which the
        // encoder rounds up to 60.
        EXPECT_EQ(FrameNumbers(title), Numbers({{0, standard ? 50 : 60}}));
        if (film.sampleRate) ExpectClicks(ClickTimes(title), {500, 1500}, 15);
    }
}

TEST(Dvd, TheQualitySetsABitRateThatPlayersSupport)
{
    ProjectFixture fixture(720, 576);
    const CString noise = fixture.SourcePath("noise.mkv");
    // Noise can hardly be compressed, so the encoder has to use the bit rate it is given. A plain
    // picture would stay far below it and the lower limits would mean nothing.
    RunFFmpeg("-f lavfi -i testsrc2=s=720x576:d=3,noise=alls=30:allf=t -c:v mjpeg -q:v 2 \"" + noise + "\"");
    fixture.Append(BuildItemsFromMedia(noise), 0, 3000);
    for (const auto& [quality, lowest, highest] : {std::tuple(0, 8800, 10080), {2, 5000, 7200}}) {
        const CString path =
            fixture.Produce("title.vob", WithTitleVideo({.dvdTvStandard = 1, .dvdQuality = quality}));
        // Bytes times 8 divided by 3000 milliseconds are kilobits per second: a file of 3,300,000
        // bytes gives 8800, the lower limit for quality 0.
        EXPECT_THAT(GetFileSizeByName(path) * 8 / 3000,
                    testing::AllOf(testing::Gt(lowest), testing::Lt(highest)));
    }
}

TEST(Dvd, EachToolStartsWhenTheOneBeforeHasEnded)
{
    DiscFixture fixture;
    // The tools run in the folder of the disc.
    const CString author = R"(dvdauthor\|-o\|[0-9]{8}-[0-9]{6}\|-x\|~vestrel[-0-9a-f]*\.xml\nended with 0\n)";
    const CString image =
        R"(mkisofs\|-dvd-video\|-J\|-R\|-V\|DVD\|-o\|(~vestrel)?[-0-9a-f]*(\.vob)?\.iso\|[-0-9]*\nended with 0\n)";
    const CString burn =
        R"(cdrecord\|-eject\|dev=D:\\\|driveropts=burnfree\|(~vestrel)?[-0-9a-f]*(\.vob)?\.iso\nended with 0\n)";
    // Burning needs an image even if the user wants none. In the third case mkisofs therefore runs
    // as well, but its image is gone at the end and just the folder is left.
    for (const auto& [makeImage, burns, journal, left] :
         {std::tuple(false, false, author, "folder"),
          {true, false, author + image, "folder.iso"},
          {false, true, author + image + burn, "folder"},
          {true, true, author + image + burn, "folder.iso"}}) {
        // Empties the journal. The regular expression has to match all of it, so entries of the
        // round before would make this one fail.
        fixture.tools.Order("");
        EXPECT_EQ(
            fixture.Result(fixture.Start({.dvdDrive = "D:\\", .dvdMakeImage = makeImage, .dvdBurn = burns}))
                .message,
            "");
        EXPECT_TRUE(std::regex_match(fixture.tools.Journal(), std::regex(journal)))
            << fixture.tools.Journal();
        EXPECT_EQ(fixture.Left(), left);
        EXPECT_EQ(fixture.LargeTemporaryFiles(), 0);
        DeleteFolderTree(fixture.Folder());
    }
}

TEST(Dvd, AToolThatFailsGivesItsMessageAndKeepsTheVideo)
{
    DiscFixture fixture;
    fixture.job.onQuestion = [](const CString&) { return false; }; // whether to burn again
    // Expects the words and the path of the kept video in the message. It deletes the output
    // folder at the end, so that the next call finds nothing of this one.
    const auto expectFailure = [&](const CString& words, const char* left) {
        const ExportResult result = fixture.Result(fixture.Start({.dvdMakeImage = true, .dvdBurn = true}));
        EXPECT_EQ(result.outcome, ExportResult::Failed);
        EXPECT_THAT(result.message, HasSubstr(words));
        // A failure here leaves just the lambda, before at(0) could throw for a missing video. The
        // folder is then not deleted, so later calls may fail too.
        ASSERT_EQ(fixture.Left(), left);
        const CString video = fixture.Folder() + "\\" + ListFilesInFolder(fixture.Folder(), "*.vob").at(0);
        EXPECT_THAT(result.message, HasSubstr(video));
        EXPECT_GT(GetFileSizeByName(video), 2048);
        DeleteFolderTree(fixture.Folder());
    };
    // What is left shows how far the step came: dvdauthor fails before there is a folder, mkisofs
    // before there is an image, and cdrecord when both exist. The video is kept in all three
    // cases.
    for (const auto& [tool, left] : {std::pair<CString, const char*>("dvdauthor", ".vob"),
                                     {"mkisofs", "folder.vob"},
                                     {"cdrecord", "folder.iso.vob"}}) {
        fixture.tools.Order("fail " + tool);
        expectFailure(tool + ".exe has failed (code 3).\nworking\nNo room is left.", left);
        EXPECT_TRUE(fixture.tools.Journal().ends_with("ended with 3\n"));
    }
    // The order to fail cdrecord is still in force but has no effect, because the step already
    // ends at the missing mkisofs.
    ForceDeleteFile(fixture.tools.folder.path + "\\cdrtools\\mkisofs.exe");
    expectFailure("mkisofs.exe\" is missing", "folder.vob");
    // This template lacks parts that the step needs. Although mkisofs is still missing, the
    // message names the template, which is used earlier; no disc folder is made either.
    EXPECT_TRUE(WriteTextToFile(fixture.tools.folder.path + "\\author\\authortemp.dat",
                                "<dvdauthor><vmgm/></dvdauthor>"));
    CreateDirectoryW(Wide(fixture.Folder()).c_str(), nullptr);
    expectFailure("authortemp.dat", ".vob");
}

TEST(Dvd, AnEmptyBurnerDoesNotCostTheFilm)
{
    DiscFixture fixture;
    for (const bool insertsDisc : {true, false}) {
        int questions = 0;
        fixture.tools.Order("fail cdrecord");
        fixture.job.onQuestion = [&](const CString& question) {
            EXPECT_THAT(question, HasSubstr("blank disc"));
            if (insertsDisc) fixture.tools.Order("");
            // With a disc inserted, the first question returns true (1 < 2) and the second attempt
            // succeeds. Without one, the attempt fails again, and the second question returns
            // false (2 < 2), which ends the production as failed.
            return ++questions < 2;
        };
        const ExportResult result = fixture.Result(fixture.Start({.dvdDrive = "D:\\", .dvdBurn = true}));
        EXPECT_EQ(questions, insertsDisc ? 1 : 2);
        EXPECT_EQ(result.outcome, insertsDisc ? ExportResult::Done : ExportResult::Failed);
        // No image was asked for, so success leaves the folder alone. After a failure the image
        // and the video stay, so that the user can burn the disc later.
        EXPECT_EQ(fixture.Left(), insertsDisc ? "folder" : "folder.iso.vob");
        if (!insertsDisc) {
            const CString image = ListFilesInFolder(fixture.Folder(), "*.iso").at(0);
            EXPECT_THAT(result.message, HasSubstr("\\" + image + "\""));
            EXPECT_EQ(image.find("~"), CString::npos) << "the next start would delete it";
        }
        DeleteFolderTree(fixture.Folder());
    }

    // If the user stops the production instead, only the finished folder is kept.
    fixture.tools.Order("fail cdrecord");
    fixture.job.onQuestion = [&](const CString&) {
        // The answer is the same "no" as in a failure, but the stop before it makes the outcome
        // Stopped, and neither image nor video is kept.
        fixture.job.Stop();
        return false;
    };
    EXPECT_EQ(fixture.Result(fixture.Start({.dvdBurn = true})).outcome, ExportResult::Stopped);
    EXPECT_EQ(fixture.Left(), "folder");
}

TEST(Dvd, AFullDiskIsNotBlamedOnTheProgramsFiles)
{
    DiscFixture fixture;
    fixture.step.emplace(WithTitleVideo({.outputFolder = fixture.Folder()}));
    // Declared outside the work, so that the disk stays full until the result has been fetched.
    // The check for an existing object below makes sure that it is filled once.
    std::optional<FullDisk> disk;
    const bool started = fixture.job.RunWork([&](const Production& production) {
        // The production is passed as const, so a copy gets the other progress function. That one
        // still calls the original and returns its answer, which the step needs to go on.
        Production disc = production;
        disc.onProgress = [&](double done, const Picture* frame) {
            if (done >= 0.5 && !disk) disk.emplace(fixture.Folder(), 10); // the video is complete
            return production.onProgress(done, frame);
        };
        fixture.step->Run(disc);
    });
    const CString message = fixture.Result(started).message;
    EXPECT_THAT(message, HasSubstr("disk is full"));
    // The step fails while it writes a file based on this template. The message must not suggest
    // that the template itself is damaged.
    EXPECT_EQ(message.find("authortemp.dat"), CString::npos) << message;
}

TEST(Dvd, AFailureDeletesNoFolderOfAnotherProgram)
{
    DiscFixture fixture;
    ASSERT_TRUE(fixture.Start({}));
    const CString folder = fixture.step->Result(), foreign = folder + "\\holiday.jpg";
    // CreateDirectoryW makes one level at a time, so the output folder comes first. If it exists
    // already, the call fails without harm.
    for (const CString& path : {fixture.Folder(), folder}) CreateDirectoryW(Wide(path).c_str(), nullptr);
    EXPECT_TRUE(WriteTextToFile(foreign, "precious"));
    EXPECT_EQ(fixture.Result(true).outcome, ExportResult::Failed);
    EXPECT_EQ(ReadWholeFile(foreign), "precious");
}

TEST(Dvd, TheVideoIsKeptIfTheDiscCannotBeSaved)
{
    DiscFixture fixture;
    ASSERT_TRUE(fixture.Start({}));
    CreateDirectoryW(Wide(fixture.Folder()).c_str(), nullptr);
    // A file now has the name that the disc's folder should get, so the finished disc cannot be
    // put there.
    EXPECT_TRUE(WriteTextToFile(fixture.step->Result(), "no folder"));
    const ExportResult result = fixture.Result(true);
    EXPECT_EQ(result.outcome, ExportResult::Failed);
    const CStringArray kept = ListFilesInFolder(fixture.Folder(), "*.vob");
    ASSERT_EQ(kept.size(), 1u);
    const CString video = fixture.Folder() + "\\" + kept[0];
    EXPECT_THAT(result.message, HasSubstr(video));
    EXPECT_EQ(ProbeText(video, "v", "stream=codec_name"), "mpeg2video");
    EXPECT_EQ(fixture.LargeTemporaryFiles(), 0);
}

TEST(Dvd, AKeptVideoHasNoNameThatTheNextStartDeletes)
{
    DiscFixture fixture;
    fixture.tools.Order("fail dvdauthor");
    fixture.step.emplace(WithTitleVideo({.outputFolder = fixture.Folder()}));
    const CString named = fixture.step->Result() + ".vob", name = GetFileNameOfPath(named);
    // Takes the name that the kept video would get, both in the chosen folder and in the default
    // one. Start is not used because the names have to be taken before the work begins.
    for (const CString& taken : {named, Places().OutputFolder() + "\\" + name}) {
        CreateDirectoryW(Wide(GetFolderOfPath(taken)).c_str(), nullptr);
        EXPECT_TRUE(WriteTextToFile(taken, "another film"));
    }
    const bool started =
        fixture.job.RunWork([&](const Production& production) { fixture.step->Run(production); });
    const CString message = fixture.Result(started).message;
    std::smatch kept;
    // The raw string needs the delimiter "-" because the pattern itself contains a closing bracket
    // followed by a quotation mark.
    ASSERT_TRUE(std::regex_search(message, kept, std::regex(R"-(kept as "([^"]*)")-")));
    EXPECT_EQ(ProbeText(kept.str(1), "v", "stream=codec_name"), "mpeg2video");
    EXPECT_EQ(GetFileNameOfPath(kept.str(1)).find("~vestrel"), CString::npos) << message;
    EXPECT_EQ(ReadWholeFile(named), "another film");
}

TEST_F(DvdWizard, OffersTheDiscOnlyWithItsToolsAndMakesOne)
{
    editor.Add(TestClip{.seconds = 2}, editor.PathOf("film.mp4"));
    Open();
    // There is no DiscTools object yet, so the wizard must not offer the disc.
    EXPECT_FALSE(Control(IDC_KIND_DISK) || Control(IDC_KIND_UPLOAD));
    const DiscTools tools;
    GoToDvdPage();
    EXPECT_EQ(Text(IDC_DVD_SIZE), "Video size 2.5 MB, total size 4700 MB");
    Select(IDC_DVD_QUALITY, "Low");
    Select(IDC_DVD_DISC_TYPE, "D9");
    Select(IDC_DVD_STANDARD, "PAL");
    EXPECT_EQ(Text(IDC_DVD_SIZE), "Video size 1.5 MB, total size 8500 MB");
    LookAt(*wizard, IDC_DVD_LABEL, "wizard-dvd");
    // The film is on the disk as a video, in the DVD folder, and in the image.
    EXPECT_THAT(Text(IDC_DVD_FREE_SPACE), StartsWith("3.1 MB"));
    // For a film of 1.54 MB, for example, two copies take 3.1 MB and the third, in the image,
    // makes it 4.6 MB. The second press below switches the image off again.
    Press(IDC_DVD_IMAGE);
    EXPECT_THAT(Text(IDC_DVD_FREE_SPACE), StartsWith("4.6 MB"));
    Press(IDC_DVD_IMAGE);

    const auto refusal = [&] {
        Press(IDC_WIZARD_NEXT);
        return editor.TakeMessages();
    };
    {
        // Cancelling the wait for the held folder gives no message but stays on the page. The
        // block ends here so that the folder is free again for the steps below.
        const HeldFolder disk(Places().OutputFolder());
        WhenItTakesLong([](ProgressDialog& progress) { progress.job->isCancelled = true; });
        EXPECT_EQ(refusal(), "");
        EXPECT_TRUE(Control(IDC_DVD_LABEL)) << "the next page needs the folder";
    }
    Press(IDC_DVD_BURN);
    // Empties the list, so that the test does not depend on the drives of the computer. The drive
    // added below need not exist, because nothing is burnt.
    SendMessageW(Control(IDC_DVD_DRIVE), CB_RESETCONTENT, 0, 0);
    EXPECT_THAT(refusal(), HasSubstr("no drive"));
    SendMessageW(Control(IDC_DVD_DRIVE), CB_ADDSTRING, 0, LPARAM(L"E:\\"));
    Select(IDC_DVD_DRIVE, "E");
    ForceDeleteFile(tools.folder.path + "\\cdrtools\\cdrecord.exe");
    EXPECT_THAT(refusal(), HasSubstr("cdrecord.exe\" is missing"));
    // Without burning, the deleted cdrecord no longer matters, and the refusal below can come from
    // the folder alone.
    Press(IDC_DVD_BURN);
    Press(IDC_DVD_IMAGE);
    Type(IDC_DVD_LABEL, "Lesson 1");
    editor.chosenFiles = {editor.PathOf("gone")};
    Press(IDC_DVD_BROWSE);
    EXPECT_THAT(refusal(), HasSubstr("Nothing can be written"));
    editor.chosenFiles = {editor.folder.path};
    Press(IDC_DVD_BROWSE);
    EXPECT_EQ(refusal(), "");
    EXPECT_EQ(wizard->Settings().height, 576);

    Press(IDC_START_PRODUCTION);
    ASSERT_TRUE(WaitUntil([&] { return HasEnded(); }));
    EXPECT_EQ(editor.TakeMessages(), LoadText(IDS_PLAY_PRODUCTION));
    // The bars separate arguments, so the label with its space has reached the tool as one
    // argument.
    EXPECT_THAT(tools.Journal(), HasSubstr("|Lesson 1|"));
    EXPECT_EQ(editor.explored,
              CStringArray{editor.PathOf(ListFilesInFolder(editor.folder.path, "*.iso").at(0))});
}

TEST_F(DvdWizard, AsksBeforeItFillsTheDisk)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    const float free = GetDiskFreeMB(editor.folder.path).value();
    // Two such films don't fit on the disk, but one does.
    const int64_t seconds = int64_t(free * 0.7 * 8000 / (DvdVideoBitrates[0] + DvdAudioBitrate));
    // A caption makes the project this long without a film of that length. Nothing is produced
    // here, so the length costs no time.
    editor.Project().Change([=](ProjectContent& content) {
        content.captions.push_back({0, seconds * 1000});
    });
    const DiscTools tools;
    GoToDvdPage();
    // "No" comes first because it stays on the page, where the second round can ask again; "Yes"
    // leaves it.
    for (const int answer : {IDNO, IDYES}) {
        editor.answers = {answer};
        Press(IDC_WIZARD_NEXT);
        EXPECT_THAT(editor.TakeMessages(), HasSubstr("probably need"));
        EXPECT_EQ(Control(IDC_DVD_LABEL) == nullptr, answer == IDYES);
    }
}

TEST_F(DvdWizard, AsksBeforeItMakesAFilmThatTheDiscCannotHold)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    // In 90 minutes, 4700 MB are used up at about 6960 kilobits per second, but 8500 MB last up to
    // about 12,590. The film is thus too long for the first type of disc and fits on the second.
    editor.Project().Change([](ProjectContent& content) { content.captions.push_back({0, 5'400'000}); });
    const DiscTools tools;
    GoToDvdPage();
    SendMessageW(Control(IDC_DVD_DRIVE), CB_ADDSTRING, 0, LPARAM(L"E:\\"));
    Select(IDC_DVD_DRIVE, "E");
    for (const int use : {IDC_DVD_IMAGE, IDC_DVD_BURN}) {
        Press(use);
        Press(IDC_WIZARD_NEXT); // the question is answered with "No"
        EXPECT_THAT(editor.TakeMessages(), HasSubstr("the disc can only hold 4700 MB"));
        ASSERT_TRUE(Control(IDC_DVD_LABEL));
        // Switches the image off, so that the second round shows that burning alone asks too.
        // Burning stays on for the D9 disc below.
        if (use == IDC_DVD_IMAGE) Press(use);
    }
    Select(IDC_DVD_DISC_TYPE, "D9");
    Press(IDC_WIZARD_NEXT);
    EXPECT_EQ(editor.TakeMessages(), "");
}

TEST_F(DvdWizard, StopEndsTheToolAndLeavesNothing)
{
    editor.Add(TestClip{.seconds = 0.4}, editor.PathOf("film.mp4"));
    const DiscTools tools("hang dvdauthor");
    GoToDvdPage();
    Press(IDC_WIZARD_NEXT);
    Press(IDC_START_PRODUCTION);
    // The tool writes its call into the journal before it hangs, so a journal with text shows that
    // it has started.
    ASSERT_TRUE(WaitUntil(
        [&] { return !tools.Journal().empty() && Text(IDC_PRODUCTION_STATUS) == LoadText(IDS_BURNING); }));
    LookAt(*wizard, IDC_START_PRODUCTION, "wizard-burning");
    EXPECT_FALSE(IsWindowEnabled(Control(IDC_PAUSE_PRODUCTION))) << "the tool would go on";
    editor.answers = {IDYES};
    Press(IDC_START_PRODUCTION);
    EXPECT_TRUE(WaitUntil([&] { return Text(IDC_START_PRODUCTION) == "Start"; }));
    EXPECT_FALSE(IsProcessRunning("dvdauthor.exe"));
    EXPECT_TRUE(IsFolderEmpty(Places().OutputFolder()));
    EXPECT_EQ(DiscFixture::LargeTemporaryFiles(), 0);
    EXPECT_EQ(editor.TakeMessages(), LoadText(IDS_CANCEL_PRODUCTION));
}

TEST_F(DvdWizard, StopAsksBeforeItRuinsADisc)
{
    editor.Add(TestClip{.seconds = 0.4}, editor.PathOf("film.mp4"));
    const DiscTools tools("hang cdrecord");
    GoToDvdPage();
    Press(IDC_DVD_BURN);
    SendMessageW(Control(IDC_DVD_DRIVE), CB_ADDSTRING, 0, LPARAM(L"E:\\"));
    Select(IDC_DVD_DRIVE, "E");
    Press(IDC_WIZARD_NEXT);
    Press(IDC_START_PRODUCTION);
    ASSERT_TRUE(WaitUntil([&] { return IsProcessRunning("cdrecord.exe"); }));
    // After "No" the tool must still be running. After "Yes" it may take a moment to end, so that
    // is checked when the button says "Start" again.
    for (const int answer : {IDNO, IDYES}) {
        editor.answers = {answer};
        Press(IDC_START_PRODUCTION);
        EXPECT_THAT(editor.TakeMessages(), HasSubstr("disc in the drive"));
        EXPECT_TRUE(answer == IDYES || IsProcessRunning("cdrecord.exe"));
    }
    EXPECT_TRUE(WaitUntil([&] { return Text(IDC_START_PRODUCTION) == "Start"; }));
    EXPECT_FALSE(IsProcessRunning("cdrecord.exe"));
}
