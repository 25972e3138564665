#include "recorder/app/tooltable.h"

#include <algorithm>

#include "common/files/paths.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/resources.h"
#include "recfile/editing/recordingpassword.h"
#include "recorder/resource.h"
#include "recorder/tools/avi/avicompressdialog.h"
#include "recorder/tools/files/conversion.h"
#include "recorder/tools/files/recordingrenamedialog.h"
#include "recorder/tools/cutting/frameeditordialog.h"
#include "recorder/tools/cutting/merging.h"
#include "recorder/tools/help/aboutdialog.h"
#include "recorder/tools/help/usagetipsdialog.h"
#include "recorder/tools/properties/encryptiondialog.h"
#include "recorder/tools/properties/recordingchanges.h"
#include "recorder/tools/sound/soundtools.h"
#include "recorder/tools/resource.h"
#include "skin/windows/askwithcancel.h"

namespace {

template<class Dialog>
CString ShowDialog(const ToolCall& call)
{
    Dialog(call.owner).DoModal();
    return {};
}

constexpr Tool Table[] = {
    {ID_RENAME, Tool::AnyFile, RenameRecording},
    {ID_DUB_AVI, Tool::OpenFile, DubSelected},
    {ID_DUB_RECORDING, Tool::OpenFile, DubSelected},
    {ID_DUB_WMV, Tool::OpenFile, DubSelected},
    {ID_AUDIO_VOLUME, Tool::OpenRecording, ChangeVolume},
    {ID_BACKGROUND_MUSIC, Tool::OpenRecording, ChooseBackgroundMusic},
    {ID_TRUNCATE_AVI, Tool::Nothing, TruncateAvi},
    {ID_TRUNCATE_WMV, Tool::Nothing, TruncateWmv},
    {ID_TRUNCATE_SELECTED, Tool::OpenFile, TruncateSelected},
    {ID_TRUNCATE_ANY, Tool::Nothing, TruncateAny},
    {ID_PLAYBACK_SETTINGS, Tool::Recording, ChangePlayback},
    {ID_NEW_PLAYBACK_SETTINGS, Tool::Nothing, ChangePlaybackOfNewRecordings},
    {ID_ENCRYPT, Tool::Recording, EncryptRecording},
    {ID_SET_COPYRIGHT, Tool::Recording, ChangeCopyright},
    {ID_MERGE_AVI, Tool::Nothing, MergeAviFiles},
    {ID_MERGE_WMV, Tool::Nothing, MergeWmvFiles},
    {ID_MERGE_RECORDINGS, Tool::Nothing, MergeRecordings},
    {ID_RECORD_AUDIO, Tool::Nothing, RecordAudio},
    {ID_TUTORIALS, Tool::Nothing, ShowDialog<UsageTipsDialog>},
    {ID_ABOUT, Tool::Nothing, ShowDialog<AboutDialog>},
    {ID_CONVERT_TO_AVI, Tool::OpenRecording, ConvertTo<OutputFormat::Avi>},
    {ID_CONVERT_TO_WMV, Tool::OpenRecording, ConvertTo<OutputFormat::Wmv>},
    {ID_CONVERT_TO_MP4, Tool::OpenRecording, ConvertTo<OutputFormat::Mp4>},
    {ID_CONVERT_TO_FLV, Tool::OpenRecording, ConvertTo<OutputFormat::Flv>},
    {ID_CONVERT_TO_SWF, Tool::OpenRecording, ConvertTo<OutputFormat::Swf>},
    {ID_CONVERT_TO_3GP, Tool::OpenRecording, ConvertTo<OutputFormat::ThreeGp>},
    {ID_CONVERT_TO_EXE, Tool::OpenRecording, ConvertTo<OutputFormat::Exe>},
    {ID_SAVE_PICTURES, Tool::OpenFile, [](const ToolCall& call) { return SplitStreams(call, true); }},
    {ID_SAVE_SOUND, Tool::OpenFile, [](const ToolCall& call) { return SplitStreams(call, false); }},
    {ID_COMPRESS_AVI, Tool::Nothing, CompressAvi},
};

// Returns the text that explains why the tool can't be used, or 0.
int ObstacleOf(const CString& file, Tool::Need need)
{
    if (file.empty()) return IDS_SELECT_AN_ITEM;
    if (!FileExists(file)) return IDS_FILE_MISSING;
    const RecordingError state = CheckRecordingPassword(file);
    if (state == RecordingError::NotARecording) {
        if (need != Tool::Recording && need != Tool::OpenRecording) return 0;
        return IsReadableNow(file) ? IDS_SELECT_A_RECORDING : IDS_FILE_NOT_READABLE_NOW;
    }
    const bool mustOpen = need == Tool::OpenFile || need == Tool::OpenRecording;
    return mustOpen && state != RecordingError::None ? IDS_RECORDING_IS_ENCRYPTED : 0;
}

} // namespace

std::span<const Tool> Tools()
{
    return Table;
}

const Tool* FindTool(int command)
{
    const Tool* const found = std::ranges::find(Table, command, &Tool::command);
    return found == std::end(Table) ? nullptr : found;
}

bool Fulfils(const CString& file, Tool::Need need)
{
    if (need == Tool::Nothing) return true;
    const std::optional<int> obstacle =
        AskWithCancel(LoadText(IDS_PREPARING), [=] { return ObstacleOf(file, need); });
    if (obstacle.value_or(0)) AfxMessageBox(*obstacle);
    return obstacle == 0; // and not after Cancel
}

CString RunTool(const Tool& tool, const ToolCall& call)
{
    return Fulfils(call.file, tool.need) ? tool.run(call) : "";
}
