/*
 * Provides the settings page for the program's own formats and the values it starts with.
 * SettingsOf takes these from the sequence and decides whether the recordings can simply be joined
 * or the film must be created fully. OnInitDialog offers the values in lists, and Collect parses
 * whatever text is in them, checks its range, and changes the settings only if everything is
 * valid. The page for Flash uses the same lists but disables those for sound.
 */
#include "editor/production/formatparamspage.h"

#include "common/text/strings.h"
#include "editor/production/advancedsettings.h"
#include "editor/production/resource.h"
#include "editor/render/export/productions.h"
#include "editor/render/sound/soundmixer.h"
#include "framework/app.h"
#include "framework/typednumber.h"
#include "skin/painting/heading.h"

namespace {

// ListedRates only limits what the list offers. Higher rates up to HighestRate can be typed.
constexpr int ListedRates = 25, HighestRate = 240, ShortestSide = 16, LongestSide = 8192,
              LowestSampleRate = 4000, HighestSampleRate = 192000;

// If the current value isn't in the list, adds it at the start.
void FillList(CComboBox& list, CStringArray items, const CString& current)
{
    // With 48000 Hz, which isn't among the listed sample rates, the list starts with "48000 Hz"
    // and selects it. The search is repeated below because the insertion moves the other items.
    if (FindStringInArray(items, current) < 0) items.insert(items.begin(), current);
    for (const CString& item : items) list.Add(item);
    list.Select(FindStringInArray(items, current));
}

// Recordings can only be joined as they are. Only their place on the timeline and their length may differ.
bool IsPlainRecording(const TimelineItem& clip, const VideoStreamInfo& frame)
{
    // The copy takes over only what may differ, and everything else keeps its default. The
    // comparison then fails if something else was edited. A new field that joining can handle must
    // be added here, or such clips will be created fully.
    const TimelineItem plain{.sourcePath = clip.sourcePath,
                             .sourceMark = clip.sourceMark,
                             .fromRecording = true,
                             .startMs = clip.startMs,
                             .lengthMs = clip.lengthMs,
                             .trimInMs = clip.trimInMs,
                             .sourceRangeMs = clip.sourceRangeMs,
                             .videoInfo = clip.videoInfo,
                             .hiddenStartMs = clip.hiddenStartMs,
                             .hiddenEndMs = clip.hiddenEndMs};
    return clip == plain && clip.videoInfo.width == frame.width && clip.videoInfo.height == frame.height;
}

// Joining leaves out every other value of a track.
bool IsPlainTrack(const Track& track)
{
    // The effect set may have a name, but the rest of it must be empty.
    const Track plain{.trackId = track.trackId,
                      .trackType = track.trackType,
                      .trackName = track.trackName,
                      .locked = track.locked,
                      .items = track.items,
                      .effectSet = {track.effectSet.setName, {}}};
    return track == plain;
}

// Joining only includes the pictures of the first track. The sound is that of the whole project.
bool JoiningKeepsEverything(const ProjectContent& content)
{
    const std::vector<Track>& tracks = content.sequence.tracks;
    if (!CanJoinRecordings(content.sequence) || !content.callouts.empty() || !content.captions.empty() ||
        !content.cursorEffects.empty())
        return false;
    return std::ranges::all_of(tracks,
                               [&](const Track& track) {
                                   // Other tracks than the first must be audio or empty, as their
                                   // pictures would be missing. The first one is recognized by its
                                   // address, so the parameter must remain a reference.
                                   return IsPlainTrack(track) &&
                                          (track.trackType == TrackType::Audio || track.items.empty() ||
                                           &track == &tracks.front());
                               }) &&
           std::ranges::all_of(tracks.front().items, [&](const TimelineItem& clip) {
               return IsPlainRecording(clip, content.sequence.videoFormat);
           });
}

} // namespace

ExportSettings SettingsOf(const ProjectContent& content)
{
    const Sequence& sequence = content.sequence;
    const PcmFormat sound = SoundFormatOf(sequence);
    return {.createFully = !JoiningKeepsEverything(content),
            .frameRate = sequence.FrameRate(),
            .width = sequence.videoFormat.width,
            .height = sequence.videoFormat.height,
            .sampleRate = sound.sampleRate,
            .channels = sound.channels};
}

FormatParamsPage::FormatParamsPage(int templateId, const ExportSettings& start)
    : OutputPage(templateId), start(start)
{
    Control(IDC_FRAME_RATE, frameRates);
    Control(IDC_RESOLUTION, resolutions);
    Control(IDC_SAMPLE_RATE, sampleRates);
    Control(IDC_CHANNELS, channelTypes);
}

bool FormatParamsPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    CStringArray rates;
    for (int rate = 1; rate <= ListedRates; ++rate) rates.push_back(std::to_string(rate));
    // The format drops needless zeros, so 25.0 becomes "25" and matches the listed item, while
    // 29.97 is added as "29.97". Rates below 1 are raised, because Collect would refuse them.
    FillList(frameRates, rates, Format("%.5g", std::max(start.frameRate, 1.0)));
    FillList(resolutions,
             {"240*160", "320*240", "480*272", "480*320", "480*368", "512*384", "640*480", "720*480",
              "720*576", "1280*720", "1440*1080", "1920*1080"},
             Format("%d*%d", start.width, start.height));
    // The unit is part of the text, so the current value must have it too in order to be found.
    FillList(sampleRates, {"22050 Hz", "32000 Hz", "44100 Hz"}, Format("%d Hz", start.sampleRate));
    FillList(channelTypes, {"Mono", "Stereo"}, start.channels == 1 ? "Mono" : "Stereo");
    return false;
}

void FormatParamsPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    DrawHeadings(*this, dc, {IDC_ADVANCED_HEADING});
}

void FormatParamsPage::EnableLists(bool enable)
{
    for (const int id : {IDC_FRAME_RATE, IDC_FRAME_RATE_LABEL, IDC_RESOLUTION, IDC_RESOLUTION_LABEL,
                         IDC_SAMPLE_RATE, IDC_SAMPLE_RATE_LABEL, IDC_CHANNELS, IDC_CHANNELS_LABEL})
        EnableWindow(Item(id), enable);
}

bool FormatParamsPage::Collect(ExportSettings& settings)
{
    const double rate = atof(PlainNumber(frameRates.GetText()).c_str());
    const CSize size = ParseResolution(PlainNumber(resolutions.GetText()));
    const int sampleRate = atoi(PlainNumber(sampleRates.GetText()).c_str());
    // The negated condition also refuses a value that isn't a number. Text without digits gives 0
    // and fails, too.
    if (!(rate >= 1 && rate <= HighestRate))
        return Refuse(frameRates, "Please enter a frame rate between 1 and 240.");
    // Comparing the shorter and the longer side covers both orientations: 1280*10 fails because of
    // the 10, and 9000*720 because of the 9000.
    if (std::min(size.cx, size.cy) < ShortestSide || std::max(size.cx, size.cy) > LongestSide)
        return Refuse(resolutions, "Please enter a resolution such as 1280*720, from 16*16 to 8192*8192.");
    // From "48 kHz", atoi reads 48, which is below 4000 and refused instead of being used as 48
    // Hz.
    if (sampleRate < LowestSampleRate || // such as "48 kHz"
        sampleRate > HighestSampleRate)
        return Refuse(sampleRates, "Please enter a sample rate such as 44100 Hz, from 4000 to 192000 Hz.");
    // The index gives the number of channels: Mono is 0 and becomes 1, Stereo is 1 and becomes 2.
    // The order of that list must therefore stay as it is.
    settings.SetPicturesAndSound(rate, size, sampleRate, channelTypes.Selected() + 1);
    return true;
}

// The result is always false, so that Collect can report, move the focus and leave in one
// statement.
bool FormatParamsPage::Refuse(const CComboBox& list, const char* message)
{
    AfxMessageBox(message);
    SetFocus(list);
    return false;
}

SwfParamsPage::SwfParamsPage(const ExportSettings& start) : FormatParamsPage(IDD_SWF_PARAMS, start) {}

bool SwfParamsPage::OnInitDialog()
{
    FormatParamsPage::OnInitDialog();
    SetItemText(IDC_AUDIO_GROUP, "Audio (the Flash movie has no sound)");
    // The lists keep their initial values although they are disabled, and Collect still reads and
    // checks them.
    for (const int id : {IDC_SAMPLE_RATE, IDC_SAMPLE_RATE_LABEL, IDC_CHANNELS, IDC_CHANNELS_LABEL})
        EnableWindow(Item(id), FALSE);
    return false;
}
