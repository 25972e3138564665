/*
 * Decides from the program's arguments what to show and runs the matching dialog. InitInstance
 * calls Play, which first finds out whether the path is a recording and which parts it has. A file
 * that is none goes to the Windows program for it, or to the previewer if there is a result file.
 * For the rest, Play asks for the password, hands over the further parts and, with a result file,
 * writes the dialog's answer there.
 */
#include "player/playerapp.h"

#include "common/files/paths.h"
#include "common/system/process.h"
#include "common/system/waiting.h"
#include "framework/file.h"
#include "playback/passworddialog.h"
#include "player/mediafile.h"
#include "player/previewerdialog.h"
#include "recfile/editing/recordingpassword.h"
#include "recfile/recordingparts.h"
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
    // Play has returned by now, so its modal dialogs and their windows are gone.
    EndReleasedThreads();
    return isDone;
}

bool PlayerApp::Play()
{
    const CStringArray arguments = ProgramArguments();
    const CString path = arguments.empty() ? GetModulePath() : arguments[0];
    // Otherwise, the user has dropped several recordings on the program.
    const bool asks = kind == Previewer && arguments.size() > 1 && HasExtension(arguments[1], ".prv");
    // No value means that the user cancelled, and an empty list that the file isn't a recording.
    // The two cases part below.
    const std::optional<CStringArray> parts = AskWithCancel("Opening the recording ...", [=] {
        return CheckRecordingPassword(path) == RecordingError::NotARecording ? CStringArray() : PartsOf(path);
    });
    if (!parts) return false;
    if (parts->empty()) {
        if (kind != Previewer || !AskWithMessages([&] { return IsMediaFile(path); })) {
            AfxMessageBox(arguments.empty() ? "There is no recording to play." : DescribeUnplayable(path));
            return false;
        }
        // With a result file, a film goes on to the dialog, so the user is still asked what to do
        // with it.
        if (!asks) return PlayMediaFile(path);
    }
    // The recorder passes the further parts of a recording. Whoever opens the first one doesn't know them.
    const CStringArray& files = arguments.size() > 1 ? arguments : *parts;
    // The arguments "path, result file, second part" lose two entries and leave the second part.
    // Without a result file, just the path itself is skipped.
    const CStringArray furtherParts(files.begin() + std::min<size_t>(files.size(), asks ? 2 : 1),
                                    files.end());
    const std::optional<CString> password = AskRecordingPassword(path);
    if (!password) return false;
    if (kind == Player) {
        PlayerDialog player(path, *password);
        player.furtherParts = furtherParts;
        return player.DoModal() != -1;
    }
    PreviewerDialog dialog(path, *password, asks);
    dialog.furtherParts = furtherParts;
    // Any result but -1 writes an answer. A cancelled dialog therefore reports its initial action,
    // Use.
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
