#include "recorder/tools/files/conversion.h"

#include "common/system/progress.h"
#include "framework/resources.h"
#include "recorder/resource.h"
#include "recorder/settings/wmvnotedialog.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/longwork.h"

CString ConvertSelected(const ToolCall& call, OutputFormat format)
{
    const CString extension = InfoOf(format).extension;
    const CString target = ChooseTarget(call.owner, FiltersFor({extension}),
                                        WithoutExtension(call.file) + extension, {call.file});
    if (target.empty()) return {};
    const bool isDone =
        WriteSafely(call.owner, LoadText(IDS_CONVERTING), target, [&](const CString& file, const GoOn& goOn) {
            return ConvertRecording(call.file, file, goOn);
        });
    if (TellOutcome(isDone, IDS_CONVERTED, IDS_CONVERSION_FAILED)) return target;
    if (format == OutputFormat::Wmv && !ProgressCancelled) WmvNoteDialog(call.owner).DoModal();
    return {};
}
