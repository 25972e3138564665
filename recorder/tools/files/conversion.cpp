#include "recorder/tools/files/conversion.h"

#include "common/files/paths.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "recorder/resource.h"
#include "recorder/settings/wmvnotedialog.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/files/relatedfiles.h"
#include "recorder/tools/losses.h"
#include "recorder/tools/longwork.h"
#include "recorder/settings/recordersettings.h"
#include "recorder/tools/wmv/wmvconvertsettingsdialog.h"

static std::optional<FilmChoices> AskForWmvChoices(const ToolCall& call)
{
    WmvConvertSettingsDialog dialog(call.settings.iniPath, call.owner);
    if (dialog.DoModal() != IDOK) return {};
    const std::optional<FileFacts> facts = AskForFileFacts(call.file);
    if (!facts) return {};
    const std::vector<VideoStreamInfo>& video = facts->video;
    return video.empty() ? FilmChoices() : dialog.chosen.ChoicesFor({video[0].width, video[0].height});
}

CString ConvertSelected(const ToolCall& call, OutputFormat format)
{
    const std::optional<FilmChoices> choices =
        format == OutputFormat::Wmv ? AskForWmvChoices(call) : FilmChoices();
    if (!choices) return {};
    const CString extension = InfoOf(format).extension;
    const CString target = ChooseTarget(call.owner, FiltersFor({extension}),
                                        WithoutExtension(call.file) + extension, {call.file});
    if (target.empty() || !AcceptsLosses(call.file, target)) return {};
    CStringArray files;
    const bool isDone =
        RunWithProgress(call.owner, LoadText(IDS_CONVERTING), [&](const ProgressCallback& onProgress) {
            const bool isReplaced = FileExists(target);
            files = ConvertParts(PartsOf(call.file), target, PartOfWork(onProgress, 0, ConversionShare),
                                 *choices);
            if (files.empty()) return false;
            WebcamFilmFor(target, WebcamFilmOf(call.file), isReplaced,
                          PartOfWork(onProgress, ConversionShare, 1));
            return true;
        });
    if (isDone) {
        TellOutcome(true, IDS_CONVERTED, 0,
                    FurtherParts(files) + TakeKeptFiles() + LossesOfConversion(call.file, target));
        return target;
    }
    if (WasCancelled()) return {};
    const CString cause = CauseOfFailedConversion(call.file, target);
    AfxMessageBox(LoadText(IDS_CONVERSION_FAILED) + cause);
    if (format == OutputFormat::Wmv && cause.empty()) WmvNoteDialog(call.owner, true).DoModal();
    return {};
}
