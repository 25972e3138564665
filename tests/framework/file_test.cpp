/*
 * Tests the file helpers on real files in a temporary folder: whole-file reads and writes, access
 * rights, name checks, removal of leftover drafts and setting damaged files aside. Tests of
 * finished files share one path: a FileDraft is made for a target, ReplaceWholeFile writes the
 * content to draft.Path(), and Keep() gives it the target's name. If Keep() returns false,
 * TakeWriteFault() returns the message for the user. OtherProgram holds a file open with a chosen
 * kind of sharing while Keep() runs.
 */
#include "framework/file.h"

#include <gtest/gtest.h>

#include "common/files/folders.h"
#include "framework/filedraft.h"
#include "framework/filename.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "spare/common/registryrights.h"
#include "tests/support/flushes.h"
#include "tests/support/folder.h"
#include "tests/support/libraryimports.h"
#include "tests/support/otherprogram.h"

TEST(File, AnyNameAndAnyLength)
{
    const TestFolder folder;
    CString path = folder.path;
    // size() counts UTF-8 bytes, not characters: each level adds 14 bytes but only 9 UTF-16 units.
    // The folders are made one by one because CreateDirectoryW doesn't create missing parents.
    while (path.size() < 400) {
        path += "\\教程 Übung";
        ASSERT_TRUE(CreateDirectoryW(WidePath(path).c_str(), nullptr)) << path;
    }
    path += "\\данные.txt";
    EXPECT_TRUE(ReplaceWholeFile(path, "first"));
    EXPECT_TRUE(ReplaceWholeFile(path, "second, longer"));
    EXPECT_EQ(ReadWholeFile(path), "second, longer");

    // 251 + 4 = 255 characters is the most that a single name may have. A temporary name made by
    // appending to this one would be too long, so the replacement must not depend on that.
    const CString longest = folder.path + "\\" + CString(251, 'n') + ".srt";
    EXPECT_TRUE(ReplaceWholeFile(longest, "first"));
    EXPECT_TRUE(ReplaceWholeFile(longest, "second"));
    EXPECT_EQ(ReadWholeFile(longest), "second");
}

TEST(File, FailureLeavesTheOldFile)
{
    const TestFolder folder;
    const CString path = folder.path + "\\settings.dat";
    ASSERT_TRUE(ReplaceWholeFile(path, "old"));
    {
        // A share mode of 0 keeps everybody else from opening or replacing the file. The inner
        // block closes the handle, as the old content couldn't be read below otherwise.
        const CHandle held = OpenFileHandle(path, GENERIC_READ, 0, OPEN_EXISTING);
        EXPECT_FALSE(ReplaceWholeFile(path, "new"));
    }
    EXPECT_EQ(ReadWholeFile(path), "old");
    // A missing file gives nullopt, which callers can tell from the empty string of an empty file.
    EXPECT_EQ(ReadWholeFile(folder.path + "\\missing"), std::nullopt);
}

TEST(File, ANewVersionKeepsTheAccessRights)
{
    const TestFolder folder;
    const CString path = folder.path + "\\Tour.umproj";
    const std::wstring name = WidePath(path);
    // Returns the file's access list as raw bytes. The buffer starts as zeros and keeps its full
    // length, so two results can be compared as a whole. A list that needs more than 200 bytes
    // makes the call fail and is reported.
    const auto rights = [&] {
        CString bytes(200, '\0');
        DWORD size = 0;
        EXPECT_TRUE(GetFileSecurityW(name.c_str(), DACL_SECURITY_INFORMATION, bytes.data(), 200, &size));
        return bytes;
    };
    ASSERT_TRUE(ReplaceWholeFile(path, "old"));
    const CString usual = rights();
    const CSecurityDescriptor onlyUser = BuildUserSystemDacl(GetCurrentUserSid().data());
    ASSERT_TRUE(SetFileSecurityW(name.c_str(), DACL_SECURITY_INFORMATION, onlyUser));
    const CString chosen = rights();
    // If the new rights were equal to the usual ones, the last comparison would prove nothing.
    ASSERT_NE(chosen, usual);
    ASSERT_TRUE(ReplaceWholeFile(path, "new"));
    EXPECT_EQ(rights(), chosen);
}

TEST(File, AFinishedFileReplacesOneThatIsHeldForAMoment)
{
    // Four kinds of sharing, each with the old target held and then with the new draft held, make
    // eight cases.
    for (const char* sharing : {Sharing::Explorer, Sharing::CloudFolder, Sharing::Player, Sharing::Nothing})
        for (const bool holdsNew : {false, true}) {
            SCOPED_TRACE(Format("%s %d", sharing, holdsNew));
            const TestFolder folder;
            const CString path = folder.path + "\\film.mp4";
            ASSERT_TRUE(ReplaceWholeFile(path, "old"));
            FileDraft draft(path);
            ASSERT_TRUE(ReplaceWholeFile(draft.Path(), "film"));
            // Nothing ends the other program before Keep() is called, so Keep() itself has to cope
            // with the held file.
            const OtherProgram other = OtherProgram::Holding(holdsNew ? draft.Path() : path, sharing, 1500);
            EXPECT_TRUE(draft.Keep());
            EXPECT_EQ(ReadWholeFile(path), "film");
            // Neither the draft nor a copy of the old file may be left beside the target.
            EXPECT_EQ(ListFilesInFolder(folder.path), CStringArray{"film.mp4"});
        }
}

TEST(File, AFinishedFileThatAVirusScannerRemovesIsReported)
{
    const TestFolder folder;
    FileDraft draft(folder.path + "\\film.exe");
    // The draft is written and then deleted behind the FileDraft's back. Keep() must notice that
    // its file is gone instead of reporting success.
    ASSERT_TRUE(ReplaceWholeFile(draft.Path(), "program") && DeleteFileW(Wide(draft.Path()).c_str()));
    EXPECT_FALSE(draft.Keep());
    EXPECT_NE(TakeWriteFault().find("virus scanner"), CString::npos);
}

TEST(File, AFinishedFileStaysBesideOneThatIsInUse)
{
    const TestFolder folder;
    // "(2)" is taken below, so the next free number is 3. It goes before the last extension only:
    // "film.v2.mp4" becomes "film.v2 (3).mp4".
    const CString path = folder.path + "\\film.v2.mp4", free = folder.path + "\\film.v2 (3).mp4";
    for (const CString& name : {path, folder.path + "\\film.v2 (2).mp4"})
        ASSERT_TRUE(ReplaceWholeFile(name, "old"));
    // Runs one failing Keep() and checks that the old file is untouched and the new one is
    // complete under the free name. The pointer is null if no other program is involved.
    const auto keep = [&](OtherProgram* player) {
        FileDraft draft(path);
        EXPECT_TRUE(ReplaceWholeFile(draft.Path(), "film"));
        EXPECT_FALSE(draft.Keep());
        EXPECT_EQ(TakeWriteFault(), "\nThe file or its folder is read-only, or in use by another program."
                                    "\nThe new file is kept as \"" +
                                        free + "\".");
        // The player must let go first, as its sharing may forbid reading the old file.
        if (player) player->End();
        EXPECT_EQ(ReadWholeFile(path), "old");
        EXPECT_EQ(ReadWholeFile(free), "film");
        // The target, "(2)" and "(3)": the draft's own name is gone.
        EXPECT_EQ(ListFilesInFolder(folder.path).size(), 3u);
        // Frees "(3)" again, so that the next call finds the same free name.
        DeleteFileW(Wide(free).c_str());
    };
    for (const char* sharing : {Sharing::CloudFolder, Sharing::Player, Sharing::Nothing}) {
        SCOPED_TRACE(sharing);
        OtherProgram player = OtherProgram::Holding(path, sharing);
        keep(&player);
    }
    // A read-only target leads to the same message without another program, which is why the text
    // names both causes.
    SetFileAttributesW(Wide(path).c_str(), FILE_ATTRIBUTE_READONLY);
    keep(nullptr);
}

TEST(File, AFinishedFileIsKeptWhateverItsNameIs)
{
    // A name that Windows can't use is replaced by a fixed one with the same extension. The last
    // name is valid but belongs to a folder, so it only gets a number.
    const struct
    {
        CString name, kept;
    } cases[]{{"1.2\tIntro.mp4", "Vestrel.mp4"},
              {"Lesson 1: Start.mp4", "Vestrel.mp4"},
              {CString(300, 'n') + ".mp4", "Vestrel.mp4"},
              {"folder.mp4", "folder (2).mp4"}};
    for (const auto& [name, kept] : cases) {
        const TestFolder folder;
        CreateDirectoryW(Wide(folder.path + "\\folder.mp4").c_str(), nullptr);
        {
            // The 304-character name shows that the draft's path can't simply be built from the
            // target's name: writing to it must work in every case. The block ends the draft
            // before the check, so the kept file must outlive it.
            FileDraft draft(folder.path + "\\" + name);
            ASSERT_TRUE(ReplaceWholeFile(draft.Path(), "film"));
            EXPECT_FALSE(draft.Keep());
        }
        EXPECT_EQ(ReadWholeFile(folder.path + "\\" + kept), "film") << name;
        EXPECT_NE(TakeWriteFault().find("\\" + kept), CString::npos);
    }
}

// Stands in for FlushFileBuffers and fails as a broken device would. The error code is set because
// callers get the reason from GetLastError.
static BOOL WINAPI FailToStore(HANDLE)
{
    SetLastError(ERROR_IO_DEVICE);
    return FALSE;
}

// A worn-out stick may still accept the file's name.
TEST(File, AFinishedFileThatTheDiskCantStoreIsReported)
{
    const TestFolder folder;
    const CString path = folder.path + "\\film.mp4";
    FileDraft draft(path);
    ASSERT_TRUE(ReplaceWholeFile(draft.Path(), "film"));
    // Otherwise, the compiler would read the address from the changed import table later.
    decltype(&FlushFileBuffers) volatile flush = &FlushFileBuffers;
    // Replaced only after the draft was written, so the failing flush is the one in Keep().
    ASSERT_TRUE(ReplaceImports<BOOL WINAPI(HANDLE)>(nullptr, flush, &FailToStore));
    EXPECT_FALSE(draft.Keep());
    // Restored before anything else is checked, or every later flush in this process would fail
    // too.
    ReplaceImports<BOOL WINAPI(HANDLE)>(nullptr, &FailToStore, flush);
    EXPECT_NE(TakeWriteFault().find(path), CString::npos);
}

TEST(File, NamesThatWindowsCantUseAreRefused)
{
    // An empty result means that nothing is wrong with the name. "auxiliary" merely starts like
    // the device name "aux", and 251 + 4 characters just reach the limit of 255.
    for (const CString& name : {CString("1.2 Intro.mp4"), CString("Урок «1».mp4"), CString("auxiliary.mp4"),
                                CString(".hidden"), CString(251, 'n') + ".mp4"})
        EXPECT_EQ(ObstacleToName(name), "") << name;
    // Windows reserves "aux" even with an extension and drops a dot at the end of a name. The last
    // name has 256 characters, one too many.
    for (const CString& name : {CString("1.2\tIntro.mp4"), CString("Lesson 1: Start.mp4"), CString("a/b.mp4"),
                                CString("What is new?.mp4"), CString(".."), CString("Part 1."),
                                CString("aux.mp4"), CString(252, 'n') + ".mp4"})
        EXPECT_NE(ObstacleToName(name), "") << name;
}

TEST(File, AFinishedFileGetsItsNameWhileAnotherProgramHoldsIt)
{
    for (const char* sharing : {Sharing::Player, Sharing::Nothing}) {
        const TestFolder folder;
        const CString path = folder.path + "\\film.mp4";
        {
            FileDraft draft(path);
            ASSERT_TRUE(ReplaceWholeFile(draft.Path(), "film"));
            // Here the draft is held and the target doesn't exist yet. The scanner ends only after
            // Keep() has returned, so waiting for it can't help.
            OtherProgram scanner = OtherProgram::Holding(draft.Path(), sharing);
            EXPECT_TRUE(draft.Keep()) << sharing;
            scanner.End();
        }
        EXPECT_EQ(ReadWholeFile(path), "film") << sharing;
        EXPECT_EQ(ListFilesInFolder(folder.path), CStringArray{"film.mp4"});
    }
}

TEST(File, OnlyDraftsOfEndedProgramsAreDeleted)
{
    const TestFolder folder;
    const CString own = DraftPath(folder.path + "\\film.mp4"),
                  ended = DraftOfEndedProgram(folder.path + "\\film.mp4");
    CString elsewhere = ended; // the same folder of a server, used by another computer
    // The name must contain this text, or the index would be out of range. The character before it
    // is changed to another one: '0' becomes '1', anything else becomes '0'.
    char& ofComputer = elsewhere[elsewhere.find("-4294967288-") - 1];
    ofComputer = ofComputer == '0' ? '1' : '0';
    const CString users = folder.path + "\\~10-15.txt"; // "about 10 to 15"
    for (const CString& path : {own, ended, elsewhere, users}) ASSERT_TRUE(ReplaceWholeFile(path, "content"));
    // Only the draft of the ended program may go. The program's own draft is still in use, another
    // computer's program can't be judged from here, and the user's file merely has an unusual
    // name.
    DeleteAbandonedDrafts(folder.path);
    EXPECT_TRUE(ReadWholeFile(own) && ReadWholeFile(elsewhere) && ReadWholeFile(users));
    EXPECT_FALSE(ReadWholeFile(ended));
}

TEST(File, EveryDamagedVersionIsKept)
{
    const TestFolder folder;
    const CString path = folder.path + "\\Medias.mlb";
    for (const char* content : {"first", "second"}) {
        ASSERT_TRUE(ReplaceWholeFile(path, content));
        // PutDamagedAside returns the new path. The second round finds ".damaged" taken and must
        // go on to ".damaged2" instead of overwriting the first version.
        EXPECT_EQ(ReadWholeFile(PutDamagedAside(path)), content);
    }
    EXPECT_EQ(ReadWholeFile(path + ".damaged"), "first");
    EXPECT_EQ(ReadWholeFile(path + ".damaged2"), "second");
}

TEST(File, TheNewContentIsOnTheDiskBeforeTheOldIsDeleted)
{
    const TestFolder folder;
    const CString path = folder.path + "\\film.mp4";
    ASSERT_TRUE(ReplaceWholeFile(path, "old"));
    // Starts after the old file was written, so that flush isn't recorded.
    const RecordedFlushes flushes(path);
    ASSERT_TRUE(ReplaceWholeFile(path, "second"));
    {
        // Two drafts of one target need different paths. The second is never kept, so its
        // destructor must delete its file, as the list of files at the end shows.
        FileDraft draft(path), abandoned(path);
        EXPECT_EQ(GetFileAttributesW(Wide(draft.Path()).c_str()), INVALID_FILE_ATTRIBUTES);
        // The expected record has four entries: replacing the target sees "old", then each of the
        // two drafts and Keep() see "second".
        for (const FileDraft* one : {&draft, &abandoned}) ASSERT_TRUE(ReplaceWholeFile(one->Path(), "third"));
        EXPECT_TRUE(draft.Keep());
    }
    // The content of the target whenever a file was flushed to the disk. The old file must still exist when
    // the new one is flushed.
    EXPECT_EQ(flushes.Contents(), "old second second second ");
    EXPECT_EQ(ReadWholeFile(path), "third");
    EXPECT_EQ(ListFilesInFolder(folder.path), CStringArray{"film.mp4"});
}
