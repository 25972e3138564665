#include "recorder/app/recorderapp.h"

#include <shlobj.h>
#include <algorithm>

#include "common/files/drives.h"
#include "common/files/folders.h"
#include "common/files/movedfolder.h"
#include "common/files/paths.h"
#include "common/files/playerwindowsettings.h"
#include "common/files/settings.h"
#include "common/files/unpacked.h"
#include "common/files/writablefolder.h"
#include "common/system/sharedblock.h"
#include "common/system/waiting.h"
#include "common/text/strings.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "recorder/app/afterrecording.h"
#include "recorder/app/recorderlook.h"
#include "recorder/app/recordermaindialog.h"
#include "recorder/app/resource.h"
#include "recorder/resource.h"
#include "recorder/tools/help/usagetipsdialog.h"
#include "skin/templates.h"
#include "skin/windows/askwithcancel.h"
#include "skin/windows/help.h"
#include "skin/windows/skinmessagebox.h"

namespace {

constexpr wchar_t InstanceName[] = L"vtrlecstd";

// Closes the block immediately. It belongs to the editor, and a new editor must not find an old one.
bool IsEditorWaiting()
{
    SharedBlock block;
    return block.Open() && block.TakeEditorWindow();
}

} // namespace

void News::Add(const CString& message)
{
    const std::lock_guard guard(lock);
    text += (text.empty() || message.empty() ? "" : "\n") + message;
}

CString News::Take()
{
    const std::lock_guard guard(lock);
    return std::exchange(text, {});
}

bool RecorderApp::InitInstance()
{
    // The former recorder may still be ending. Or the editor was restarted during a recording, and gets it
    // from the first recorder. The editor waits until its own recorder ends, so that stays open.
    bool isFirst = true;
    for (; !IsFirstInstance(InstanceName, instanceMapping); Sleep(100)) isFirst = false;
    if (!IsEditorWaiting()) {
        if (!isFirst) return true;
        RequireUnpacked({"Player", "cankao"}, L"Vestrel");
        return false;
    }
    gdiplus.emplace();
    LoadLook();
    const CString program = GetModuleFolder(), writable = FindWritableFolder(program, "Recorder");
    if (writable != program) settings.usualFolder = FolderForUser(CSIDL_MYVIDEO);
    // The hidden editor waits for the recorder, so every end of the program must notify it.
    if (!LoadSettings(program, writable)) {
        HandBack({});
        return true;
    }
    PrepareTempFolder();
    const CString recording = RecorderMainDialog(*this).Run();
    HandBack(recording);
    EndReleasedThreads();
    // This also asks the disk of the user's folder, which may not respond.
    CThread([this](std::stop_token) { EmptyTempFolder(); }).Release();
    EndReleasedThreads();
    TellNews(); // that came after the window was closed
    return true;
}

static bool IsLink(const CString& folder)
{
    const DWORD attributes = GetFileAttributesW(WidePath(folder).c_str());
    return attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_REPARSE_POINT;
}

// Does nothing if the user has chosen this folder for recordings, or if a link leads to a folder with other
// files.
void RecorderApp::EmptyTempFolder() const
{
    if (IsLink(TempFolder()) || IsLink(GetFolderOfPath(TempFolder()))) return;
    CString folder = settings.outputFolder;
    for (CString inner; folder != inner; inner = std::exchange(folder, GetFolderOfPath(folder)))
        if (IsSameFile(folder, TempFolder())) return;
    EmptyFolder(TempFolder());
}

void RecorderApp::PrepareTempFolder() const
{
    EmptyTempFolder();
    for (const CString& folder : {GetFolderOfPath(TempFolder()), TempFolder()})
        CreateDirectoryW(WidePath(folder).c_str(), nullptr);
}

int RecorderApp::ExitInstance()
{
    look.captionImage = nullptr;
    captionImage.reset();
    gdiplus.reset();
    return 0;
}

// Settings that can't be read would count as switched off, and the next change would store them like this.
static bool WaitForSettings(const CString& path)
{
    const auto wait = [path](const std::stop_token& stop) {
        while (FileExists(path) && !IsReadableNow(path) && !stop.stop_requested()) Sleep(50);
        return true;
    };
    return AskWithCancel(LoadText(IDS_PREPARING), wait).has_value();
}

bool RecorderApp::LoadSettings(const CString& shippedFolder, const CString& writableFolder)
{
    settings.programFolder = writableFolder;
    settings.iniPath = writableFolder + "\\init.dat";
    // At the first start, an administrator may have used the program's folder before.
    for (const char* shipped : {"\\init.dat", "\\init.default.txt"})
        CopyFileW(WidePath(shippedFolder + shipped).c_str(), WidePath(settings.iniPath).c_str(), TRUE);
    if (!WaitForSettings(settings.iniPath)) return false;
    ChooseUsualFolder();
    settings.LoadAll(); // RepairSettings has defaults
    if (const CString former = TakeFormerFolder(settings.iniPath); !former.empty())
        FollowMove(former, writableFolder, shippedFolder);
    if (settings.outputFolder.empty()) settings.outputFolder = settings.usualFolder;
    settings.RepairSettings();
    const FolderState state = StateOf(settings.outputFolder);
    if (state == Usable) return true;
    const bool isUsualUsable =
        settings.outputFolder != settings.usualFolder && StateOf(settings.usualFolder) == Usable;
    settings.UseFolderInstead(isUsualUsable ? settings.usualFolder : settings.FolderBesideSettings());
    if (state != Gone || settings.missingFolder.empty()) return true;
    news->Add(LoadTextWith(IDS_FOLDER_MISSING, settings.missingFolder) + "\n" +
              LoadTextWith(IDS_FOLDER_REPLACED, settings.outputFolder));
    settings.missingFolder.clear();
    std::ignore = settings.SaveBaseSettings();
    return true;
}

// A stick can also have another drive letter. Then the other files on it are still at their places. If the
// program was moved to a folder where it can't write, its files are there, but not the settings.
void RecorderApp::FollowMove(const CString& former, const CString& folder, const CString& shippedFolder)
{
    constexpr size_t letter = 2; // with its colon
    const bool isSamePlace = former.substr(0, letter) != folder.substr(0, letter) &&
                             former.substr(std::min(letter, former.size())) == folder.substr(letter);
    const auto follow = [&](const CString& path, bool isWrittenTo = false) {
        CStringArray places;
        if (isSamePlace)
            places.push_back(PathAfterMove(path, former.substr(0, letter), folder.substr(0, letter)));
        places.push_back(PathAfterMove(path, former, folder));
        if (!isWrittenTo) places.push_back(PathAfterMove(path, former, shippedFolder));
        std::erase(places, path);
        const auto exists = [](const CString& place) { return FileExists(place) || IsFolder(place); };
        const auto look = [=] {
            const auto found = std::ranges::find_if(places, exists);
            return found == places.end() ? path : *found;
        };
        return places.empty() ? path : AskWithCancel(LoadText(IDS_PREPARING), look).value_or(path);
    };
    // Recordings are only kept beside the settings if there is no other usual folder.
    const CString beside = settings.FolderBesideSettings();
    if (PathAfterMove(settings.outputFolder, former, folder) == beside)
        settings.outputFolder = settings.usualFolder.empty() ? beside : settings.usualFolder;
    else
        settings.outputFolder = follow(settings.outputFolder, true);
    settings.caption.imageFile = follow(settings.caption.imageFile);
    std::ignore = settings.SaveBaseSettings() && settings.SaveUserInfoSettings();
    // The picture behind a recording in its player is only read when a recording starts.
    const CString picture = ReadPlayerWindowSettings(settings.iniPath).imageFile;
    if (const CString now = follow(picture); now != picture)
        WriteProfileString(settings.iniPath, "QDEPlaySettings", "tupianwenjian", now);
}

// Earlier versions kept all recordings beside the settings, and then they stay there. The first start decides
// this. Later, there may also be recordings of a day when the user's folder was missing.
void RecorderApp::ChooseUsualFolder()
{
    if (settings.usualFolder.empty() || ReadProfileBool(settings.iniPath, "Place", "UserRecordings")) return;
    if (IsFolderEmpty(settings.FolderBesideSettings()))
        WriteProfileInt(settings.iniPath, "Place", "UserRecordings", 1);
    else
        settings.usualFolder.clear();
}

// The folder may be on a network drive that doesn't respond. After Cancel, it counts as away.
RecorderApp::FolderState RecorderApp::StateOf(const CString& folder) const
{
    const bool isUsual = folder == settings.usualFolder;
    const auto look = [=] {
        if (isUsual) SHCreateDirectoryExW(nullptr, Wide(folder).c_str(), nullptr);
        if (isUsual ? TakesFiles(folder) : IsFolder(folder)) return Usable;
        // Another stick may have its drive letter.
        const bool isOnFixedDisk = IsDriveOfType(folder, DRIVE_FIXED) && IsFolder(folder.substr(0, 3));
        return isOnFixedDisk && !isUsual ? Gone : Away;
    };
    return folder.empty() ? Away : AskWithCancel(LoadText(IDS_PREPARING), look).value_or(Away);
}

void RecorderApp::HandBack(const CString& files)
{
    const CString given = TellEditor(files);
    if (given == files) return;
    if (given.empty()) {
        AfxMessageBox(LoadTextWith(SharedBlock().Open() ? IDS_PATH_TOO_LONG : IDS_EDITOR_NOT_RUNNING, files));
        return;
    }
    CString lines;
    const CStringArray missing = SplitString(files.substr(given.size() + strlen(BetweenFiles)), BetweenFiles);
    for (const CString& file : missing) lines += "\n" + file;
    AfxMessageBox(missing.size() == 1 && missing.front().ends_with("_webcam.mp4")
                      ? LoadTextWith(IDS_WEBCAM_RECORDING_SAVED, missing.front())
                      : LoadTextWith(IDS_NOT_IN_EDITOR, lines));
}

// Leaves out the last files if there isn't enough room for all of them.
CString RecorderApp::TellEditor(const CString& files)
{
    SharedBlock block;
    if (!block.Open()) return {};
    CString text = files;
    while (!block.HandOver(text)) {
        const size_t last = text.rfind(BetweenFiles);
        text.resize(last == CString::npos ? 0 : last);
    }
    return text;
}

void RecorderApp::TellNews()
{
    if (const CString text = news->Take(); !text.empty()) AfxMessageBox(text);
}

void RecorderApp::LoadLook()
{
    LoadTemplates(look);
    captionImage = LoadImageFromResource(IDB_CAPTION_ICON);
    look.captionImage = captionImage.get();
    SetRecorderColors(look);
}

// The user may have clicked on the recorded window, which would cover the message. Nothing goes on until it
// is answered.
int RecorderApp::DoMessageBox(const CString& text, UINT type)
{
    onMessageWindow(true);
    const int answer = ShowSkinMessage(text, type | MB_TOPMOST);
    onMessageWindow(false);
    return answer;
}

void RecorderApp::ShowHelp()
{
    UsageTipsDialog dialog;
    CDialog* const below = std::exchange(help, &dialog);
    onMessageWindow(true);
    dialog.DoModal();
    help = below;
    onMessageWindow(false);
}

bool RecorderApp::CloseHelp()
{
    if (!help) return false;
    // The help only closes after what is open above it.
    EndMenu();
    CloseKeyboardHelp();
    help->EndDialog(IDCANCEL);
    return true;
}
