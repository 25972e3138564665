/*
 * Changes the player window settings or the head text of a recording. Both tools get the password
 * first, read the present value while the user can cancel, let the user edit it in a dialog, and
 * leave the writing to ChangeRecording, which also reports the outcome. Leaving at a step before
 * that changes nothing in the recording.
 */
#include "recorder/tools/properties/recordingchanges.h"

#include "framework/resources.h"
#include "playback/passworddialog.h"
#include "recfile/editing/recordingedit.h"
#include "recfile/recordingfile.h"
#include "recorder/resource.h"
#include "recorder/settings/pages/playsettingspage.h"
#include "recorder/tools/files/recordingrenamedialog.h"
#include "recorder/tools/losses.h"
#include "skin/windows/askwithcancel.h"

static CString HeadTextOf(const CString& path, const CString& password)
{
    RecordingFile file;
    // A recording that can't be opened gives an empty text, so the dialog starts without one.
    return file.Open(path, password) == RecordingError::None ? FieldText(file.head.header.headText) : "";
}

CString ChangePlayback(const ToolCall& call)
{
    const std::optional<CString> password = AskRecordingPassword(call.file);
    if (!password) return {};
    // The outer optional is empty after a cancel, the inner one if there are no settings. Both are
    // merged into one, so a single test is enough below.
    std::optional<PlayerWindowSettings> player =
        AskWithCancel(LoadText(IDS_PREPARING), [path = call.file, password = *password] {
            return GetRecordingPlayerWindow(path, password);
        }).value_or(std::nullopt);
    // The page works on the local settings through the pointer, and these are what is written
    // afterwards.
    if (!player || PlaySettingsPage(call.settings, call.owner, &*player).DoModal() != IDOK) return {};
    ChangeRecording(call, [&](const ProgressCallback& onProgress) {
        return SetRecordingPlayerWindow(call.file, *password, *player, onProgress, PlayerProgram());
    });
    return {};
}

CString ChangePlaybackOfNewRecordings(const ToolCall& call)
{
    PlaySettingsPage(call.settings, call.owner).DoModal();
    return {};
}

CString ChangeCopyright(const ToolCall& call)
{
    const std::optional<CString> password = AskRecordingPassword(call.file);
    if (!password) return {};
    const std::optional<CString> text =
        AskWithCancel(LoadText(IDS_PREPARING),
                      [path = call.file, password = *password] { return HeadTextOf(path, password); });
    if (!text) return {};
    // The limit is one less than the size of the header field, which leaves room for the end of
    // the text.
    RecordingRenameDialog dialog(call.owner, *text, IDD_COPYRIGHT, sizeof(RecordingHeader::headText) - 1);
    dialog.title = LoadText(IDS_TITLE_COPYRIGHT);
    if (dialog.DoModal() != IDOK) return {};
    ChangeRecording(call, [&](const ProgressCallback& onProgress) {
        return SetRecordingHeadText(call.file, *password, dialog.name, onProgress, PlayerProgram());
    });
    return {};
}

void ChangeRecording(const ToolCall& call, const LongWork& change)
{
    const bool isDone = RunWithProgress(call.owner, LoadText(IDS_CHANGING), change);
    // The other parts are only looked up after a success, because nothing was changed otherwise.
    TellOutcome(isDone, IDS_CHANGED, IDS_NOT_CHANGED, isDone ? LossesOfChange(call.file) : "");
}
