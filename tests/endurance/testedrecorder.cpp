/*
 * Runs the recorder on one known recording and judges its state by the files on disk. Start resets
 * the settings and the recordings before it starts the recorder, and then stores the text of
 * Written. Restore compares that text with the present one, so any difference makes ReturnToStart
 * start the recorder anew.
 */
#include "tests/endurance/testedrecorder.h"

#include "common/files/folders.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "recorder/app/resource.h"
#include "tests/support/input.h"
#include "tests/support/testrecording.h"

CString TestedRecorder::Folder() const
{
    return product.path + "\\Recorder\\TempZr";
}

std::unique_ptr<Program> TestedRecorder::Start()
{
    CopyFileW(WidePath(ProductFolder() + "\\Recorder\\init.default.txt").c_str(),
              WidePath(product.path + "\\Recorder\\init.dat").c_str(), FALSE);
    CreateDirectoryW(WidePath(Folder()).c_str(), nullptr);
    // Removes what the former run has left, so that the recorder finds only Lesson.wqz.
    for (const CString& name : ListFilesInFolder(Folder()))
        DeleteFileW(WidePath(Folder() + "\\" + name).c_str());
    TestRecording{.seconds = 2}.Write(Folder() + "\\Lesson.wqz");
    auto recorder = std::make_unique<RunningRecorder>(product, editor);
    panel = recorder->Panel();
    atStart = Written();
    return recorder;
}

bool TestedRecorder::Restore()
{
    return Written() == atStart;
}

// The tools need a selected recording.
void TestedRecorder::Prepare()
{
    const HWND list = GetDlgItem(Front(), IDC_RECORDINGS_LIST);
    // Without a list in the front window, or with a menu open, a click would go astray.
    if (list && Menus().empty() && Ask(list, LVM_GETSELECTEDCOUNT, 0, 0) == 0) Click(list, {60, 32});
}

CString TestedRecorder::Written() const
{
    CString written = ReadWholeFile(product.path + "\\Recorder\\init.dat").value_or("");
    for (const CString& name : ListFilesInFolder(Folder()))
        written += name + ReadWholeFile(Folder() + "\\" + name).value_or("");
    return written;
}
