/*
 * Checks work that takes long and reports its progress, mostly while something else interferes:
 * the user cancels, another program holds a file, or a second job runs in the same folder. The
 * work writes to an unfinished file, which takes the name of the target at the end. The tests put
 * short texts into these files, so the content tells afterwards whether the old or the new file is
 * there.
 */
#include "skin/windows/progressdialog.h"
#include "tests/support/input.h"
#include "tests/support/waiting.h"
#include "tests/support/heldfolder.h"
#include "recorder/tools/longwork.h"

#include <gtest/gtest.h>

#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "recorder/app/resource.h"
#include "recorder/resource.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/files/relatedfiles.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/otherprogram.h"
#include "tests/support/picture.h"

TEST(LongWork, HasAWindowWithAWorkingCancelButton)
{
    const TestRecorder recorder;
    CWnd owner;
    owner.Create({.style = WS_POPUP | WS_VISIBLE, .rect = {0, 0, 100, 100}});
    // Posts the message a button sends when clicked. Posting returns at once, so the work doesn't
    // wait for the dialog to handle it.
    const auto press = [](HWND dialog, int id) {
        PostMessageW(dialog, WM_COMMAND, id, LPARAM(GetDlgItem(dialog, id)));
    };
    // Looks through the top-level windows every 10 ms until a visible one has this control. It
    // doesn't return before that, so a missing window makes the test hang rather than fail.
    const auto windowWith = [](int id) {
        for (;; Sleep(10))
            for (HWND window = GetTopWindow(nullptr); window; window = GetWindow(window, GW_HWNDNEXT))
                if (IsWindowVisible(window) && GetDlgItem(window, id)) return window;
    };
    EXPECT_FALSE(RunWithProgress(owner, LoadText(IDS_CONVERTING), [&](const auto& onProgress) {
        onProgress(0.4);
        const HWND progress = windowWith(IDC_PROGRESS_CANCEL);
        EXPECT_FALSE(IsWindowEnabled(owner));
        TakePicture(progress, "recorder-progress");
        press(progress, IDC_PROGRESS_CANCEL);
        // Cancelling asks a question first, and only its answer makes onProgress return false and
        // ends the loop below.
        press(windowWith(IDC_MESSAGE_FIRST), IDC_MESSAGE_FIRST);
        while (onProgress(0.5)) Sleep(1);
        return false;
    }));
    EXPECT_TRUE(IsWindowEnabled(owner));
}

TEST(LongWork, ItsResultIsKeptBesideAFileThatIsOpenedMeanwhile)
{
    const TestRecorder recorder;
    const CString target = recorder.folder.path + "\\film.avi", kept = NumberedPath(target, 2);
    ASSERT_TRUE(ReplaceWholeFile(target, "old"));
    // Declared outside the work, so that the file is still held when the work is done and its
    // result should replace the target.
    std::optional<OtherProgram> player;
    EXPECT_FALSE(WriteSafely(nullptr, "", target, [&](const CString& unfinished, const ProgressCallback&) {
        player.emplace(OtherProgram::Holding(target, Sharing::Player));
        return ReplaceWholeFile(unfinished, "film");
    }));
    // The result can't take the place of the held file, so it gets a numbered name, and the
    // message must tell the user this name.
    EXPECT_NE(TakeWriteFault().find(kept), CString::npos);
    EXPECT_EQ(ReadWholeFile(target), "old");
    EXPECT_EQ(ReadWholeFile(kept), "film");
}

TEST(LongWork, ItsResultIsKeptAlthoughAVirusScannerHoldsItForLong)
{
    const TestRecorder recorder;
    const CString target = recorder.folder.path + "\\film.avi";
    std::optional<OtherProgram> scanner;
    EXPECT_TRUE(WriteSafely(nullptr, "", target, [&](const CString& unfinished, const ProgressCallback&) {
        const bool isWritten = ReplaceWholeFile(unfinished, "film");
        // The file is held only after it was written, and without sharing, so it can't be renamed
        // in the usual way at this moment.
        scanner.emplace(OtherProgram::Holding(unfinished, Sharing::Nothing));
        return isWritten;
    }));
    scanner.reset();
    // Once the scanner has let go, cleaning up must not take the finished film away.
    DeleteUnfinishedWork(recorder.folder.path);
    EXPECT_EQ(ReadWholeFile(target), "film");
}

// Such as another converter.
TEST(LongWork, LeavesTheWorkOfOthersInTheSameFolderAlone)
{
    const TestRecorder recorder;
    const auto write = [&](const char* name, const std::function<bool()>& meanwhile) {
        return WriteBeside(
            recorder.folder.path + "\\" + name,
            [&](const CString& unfinished, const ProgressCallback&) {
                return ReplaceWholeFile(unfinished, name) && meanwhile();
            },
            [](double) { return true; });
    };
    // The second film is begun and finished while the first is still unfinished. Each holds its
    // own name as content, so a mix-up of their unfinished files would show.
    EXPECT_TRUE(write("first.avi", [&] { return write("second.avi", [] { return true; }); }));
    for (const char* name : {"first.avi", "second.avi"})
        EXPECT_EQ(ReadWholeFile(recorder.folder.path + "\\" + name), name);
}

TEST(LongWork, ReplacesNoFileWhileTheUserIsAskedWhetherToCancel)
{
    const QuietRecorder recorder;
    const CString source = recorder.folder.path + "\\take.mp4", target = recorder.folder.path + "\\film.mp4";
    ASSERT_TRUE(ReplaceWholeFile(source, "new") && ReplaceWholeFile(target, "older"));
    const auto convert = [&](const ProgressCallback& onProgress) {
        return !ConvertParts({source}, target, PartOfWork(onProgress, 0, ConversionShare)).empty();
    };
    const auto copy = [&](const ProgressCallback& onProgress) {
        return CopySafely(source, target, onProgress);
    };
    const auto write = [&](const ProgressCallback& onProgress) {
        const auto work = [](const CString& unfinished, const ProgressCallback&) {
            return ReplaceWholeFile(unfinished, "new");
        };
        return WriteBeside(target, work, onProgress);
    };
    for (const LongWork& work : {LongWork(convert), LongWork(copy), LongWork(write)}) {
        // Set by the window and read by the work, hence atomic.
        std::atomic<bool> isAsked = false;
        WhenItTakesLong([&](ProgressDialog& progress) {
            const std::shared_ptr<JobProgress> job = progress.job;
            // Set before isAsked, so that the question is already open when the work starts.
            job->isAsking = true; // as by its button
            isAsked = true;
            // Gives the work half a second in which it would replace the target if it didn't wait
            // for the answer.
            PumpMessages(500);
            EXPECT_EQ(ReadWholeFile(target), "older");
            // Must come before the question ends. Otherwise the work could find neither a question
            // nor a cancellation for a moment, and replace the file.
            job->isCancelled = true;
            job->isAsking = false;
        });
        EXPECT_FALSE(RunWithProgress(nullptr, "", [&](const ProgressCallback& onProgress) {
            while (!isAsked) Sleep(10);
            return work(onProgress);
        }));
        EXPECT_EQ(ReadWholeFile(target), "older");
    }
}
