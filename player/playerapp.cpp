#include "player/playerapp.h"

#include "common/files/paths.h"
#include "common/system/process.h"
#include "common/system/waiting.h"
#include "framework/file.h"
#include "playback/passworddialog.h"
#include "player/mediafile.h"
#include "player/previewerdialog.h"
#include "recfile/editing/recordingpassword.h"
#include "skin/templates.h"
#include "skin/windows/askwithcancel.h"
#include "skin/windows/skinmessagebox.h"

PlayerApp::PlayerApp(Kind kind) : kind(kind), captionImage(LoadImageFromResource(IDB_CAPTION_ICON))
{
    LoadTemplates(look);
    look.captionImage = captionImage.get();
    look.tooltipTemplate = IDD_TOOLTIP;
}

bool PlayerApp::InitInstance()
{
    const bool isDone = Play();
    EndReleasedThreads();
    return isDone;
}

bool PlayerApp::Play()
{
    const CStringArray arguments = ProgramArguments();
    const CString path = arguments.empty() ? GetModulePath() : arguments[0];
    // Otherwise, the user has dropped several recordings on the program.
    const bool asks = kind == Previewer && arguments.size() > 1 && HasExtension(arguments[1], ".prv");
    const CStringArray furtherParts(arguments.begin() + std::min<size_t>(arguments.size(), asks ? 2 : 1),
                                    arguments.end());
    const auto isRecording = [=] { return CheckRecordingPassword(path) != RecordingError::NotARecording; };
    const std::optional<bool> plays = AskWithCancel("Opening the recording ...", isRecording);
    if (!plays) return false;
    if (!*plays) {
        if (kind != Previewer || !AskWithMessages([&] { return IsMediaFile(path); })) {
            AfxMessageBox(arguments.empty() ? "There is no recording to play."
                                            : "This file cannot be played:\n" + path);
            return false;
        }
        if (!asks) return PlayMediaFile(path);
    }
    const std::optional<CString> password = AskRecordingPassword(path);
    if (!password) return false;
    if (kind == Player) {
        PlayerDialog player(path, *password);
        player.furtherParts = furtherParts;
        return player.DoModal() != -1;
    }
    PreviewerDialog dialog(path, *password, asks);
    dialog.furtherParts = furtherParts;
    return dialog.DoModal() != -1 && (!asks || ReplaceWholeFile(arguments[1], dialog.Result()));
}

int PlayerApp::DoMessageBox(const CString& text, UINT type)
{
    return ShowSkinMessage(text, type);
}

void PlayerApp::ShowHelp()
{
    AfxMessageBox(
        PRODUCT_NAME
        " " PRODUCT_VERSION_TEXT "\n"
        "Space plays and pauses; the left and right arrows go back and on by five seconds.\n"
        "F11 or a double click fills the screen, and Esc comes back. C hides and shows the controls.\n"
        "This player is free software under the GNU General Public License, version 3 or later. Its source "
        "code comes with Vestrel: ask for \"source.zip\" where you got this file.");
}
