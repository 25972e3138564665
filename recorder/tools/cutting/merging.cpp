/*
 * Merges AVI films, WMV films or recordings into one new file. Each kind is described by a Merge
 * with a check and a join function, which the public functions hand to RunMerge. This alternates
 * between the file list and MergeFiles until a file is written or the list is cancelled.
 * MergeFiles runs the check first, then asks for the target, and lets WriteNewFilm call the join
 * function. JoinFilms encodes through one filter graph, while JoinRecordings adds one recording
 * after another to a RecordingJoiner.
 */
#include "recorder/tools/cutting/merging.h"

#include <cmath>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "framework/writefault.h"
#include "media/framerate.h"
#include "media/repeatedsounds.h"
#include "recfile/editing/recordingjoiner.h"
#include "recfile/editing/recordingpassword.h"
#include "recfile/recordingwriter.h"
#include "recorder/conversion/filmconverter.h"
#include "recorder/resource.h"
#include "recorder/tools/cutting/filelistdialog.h"
#include "recorder/tools/filefacts.h"
#include "recorder/tools/files/relatedfiles.h"
#include "recorder/tools/losses.h"
#include "recorder/tools/wmv/wmvjoiner.h"
#include "skin/windows/askwithcancel.h"

namespace {

// The share of the frames in the progress for recordings. The rest is their sound.
constexpr double FramesShare = 0.8;

// The functions are plain pointers, so MergeFiles can recognize recordings by comparing `join`
// with JoinRecordings.
struct Merge
{
    const char *pattern, *extension;
    CString (*obstacle)(const CStringArray& sources); // returns a message for the user, or nothing
    bool (*join)(const CString& target, const CStringArray& sources, const ProgressCallback& onProgress);
};

// Stops at the first file without readable pictures, so the message names one file at a time. The
// password is checked only for such a file, to tell the two causes apart.
CString UnreadableOf(const CStringArray& sources)
{
    for (const CString& path : sources) {
        if (!ReadFileFacts(path).video.empty()) continue;
        const bool isProtected = CheckRecordingPassword(path) == RecordingError::NeedsPassword;
        return LoadText(isProtected ? IDS_RECORDING_IS_ENCRYPTED : IDS_FILE_UNREADABLE) + "\n" + path;
    }
    return {};
}

int64_t SizeOf(const CStringArray& files)
{
    int64_t bytes = 0;
    for (const CString& path : files) bytes += GetFileSizeByName(path);
    return bytes;
}

// The result has the frame rate of the first recording.
int64_t MergedFrameCount(const CStringArray& recordings)
{
    double seconds = 0, rate = 0;
    for (const CString& path : recordings) {
        // at(0) throws if there is no video, so UnreadableOf must have accepted the files before.
        const VideoStreamInfo video = ReadFileFacts(path).video.at(0);
        seconds += video.frameCount / double(video.frameRate);
        if (rate == 0) rate = video.frameRate;
    }
    // Adds up durations, not frames, because the rates can differ. 300 frames at 10 per second and
    // 600 at 20 last 60 seconds together, which gives 600 frames at the first rate of 10.
    return std::llround(seconds * rate);
}

CString RecordingObstacle(const CStringArray& sources)
{
    const CString unreadable = UnreadableOf(sources);
    if (!unreadable.empty()) return unreadable;
    const int64_t frames = MergedFrameCount(sources);
    if (frames <= RecordingWriter::MaxFrames) return {};
    // The text takes an int, so a larger count is limited before the conversion.
    return Format(LoadText(IDS_MERGED_TOO_LONG).c_str(), int(std::min<int64_t>(frames, INT_MAX)),
                  RecordingWriter::MaxFrames);
}

// Most recordings are copied as they are. Only those of another shape or rate are packed again.
bool AreSmallEnough(const CStringArray& recordings)
{
    const std::optional<int64_t> bytes =
        AskWithCancel(LoadText(IDS_PREPARING), [=] { return SizeOf(recordings); });
    // Cancelling counts as a refusal and ends this attempt.
    if (!bytes) return false;
    // The sum of the sources only estimates the size of the result, so this is a question and not
    // an obstacle. The default button is No.
    return *bytes < MaxRecordingBytes ||
           AfxMessageBox(Format(LoadText(IDS_MERGED_TOO_LARGE).c_str(), double(*bytes) / (1 << 30)),
                         MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

// The result has the size and frame rate of the first film. If any film has sound, the others get silence.
bool JoinFilms(const CString& target, const CStringArray& sources, const ProgressCallback& onProgress)
{
    std::vector<FileFacts> films;
    for (const CString& path : sources) films.push_back(ReadFileFacts(path));
    // The code below takes the first video stream of each film, so each must have one.
    if (std::ranges::any_of(films, [](const auto& film) { return film.video.empty(); })) return false;
    const VideoStreamInfo& first = films.front().video.front();
    const bool hasSound = std::ranges::any_of(films, [](const auto& film) { return !film.audio.empty(); });
    // The first sound must not decide for all. MP3, which AVI films contain, has these limits.
    int sampleRate = 0, channels = 1;
    // Takes the highest rate and channel count within the limits: 22,050 Hz mono and 44,100 Hz
    // stereo give 44,100 Hz stereo, and 96,000 Hz becomes 48,000.
    for (const FileFacts& film : films)
        for (const AudioStreamInfo& sound : film.audio) {
            sampleRate = std::min(std::max(sampleRate, int(sound.sampleRate)), 48000);
            channels = std::min(std::max(channels, int(sound.channels)), 2);
        }
    // Ends the sound chain of each film, so that concat gets the same rate and channels from all.
    // Without any sound, the text isn't used.
    const CString soundFormat =
        Format("aformat=sample_rates=%d:channel_layouts=%s", sampleRate, channels == 1 ? "mono" : "stereo");
    CStringArray arguments;
    CString filters, streams;
    for (int i = 0; const FileFacts& film : films) {
        arguments.insert(arguments.end(), {"-i", sources[i]});
        const VideoStreamInfo& video = film.video.front();
        const CString fit = FitFilter({video.width, video.height}, {first.width, first.height});
        filters += Format("[%d:v]%s[v%d];", i, fit.c_str(), i);
        streams += Format("[v%d]", i);
        // anullsrc never ends by itself, so atrim cuts the silence to the length of the film:
        // 12,345 ms gives duration=12.345.
        if (hasSound && film.audio.empty())
            filters += Format("anullsrc,atrim=duration=%.3f,%s[a%d];", film.milliseconds / 1000.0,
                              soundFormat.c_str(), i);
        else if (hasSound)
            filters += MixOfSounds(i, sources[i], film.milliseconds, film.audio, channels) + "," +
                       soundFormat + Format("[a%d];", i);
        if (hasSound) streams += Format("[a%d]", i);
        ++i;
    }
    // concat expects the streams grouped by film, with the picture before the sound. Two films
    // with sound end in [v0][a0][v1][a1]concat=n=2:v=1:a=1.
    const CString graph = filters + streams + Format("concat=n=%d:v=1:a=%d", int(sources.size()), hasSound);
    // Passed as a fraction, because a rate such as 30000/1001 has no exact decimal form.
    const AVRational rate = ExactFrameRate(first.frameRate);
    arguments.insert(arguments.end(), {"-filter_complex", graph, "-r", Format("%d/%d", rate.num, rate.den)});
    if (!hasSound) arguments.push_back("-an");
    return EncodeFilm(arguments, target, onProgress);
}

// Returns an empty text if the files were not merged.
CString MergeFiles(const ToolCall& call, const Merge& merge, const CStringArray& sources)
{
    const std::optional<CString> obstacle =
        AskWithCancel(LoadText(IDS_PREPARING), [=] { return merge.obstacle(sources); });
    if (!obstacle) return {};
    if (!obstacle->empty()) {
        AfxMessageBox(LoadText(IDS_MERGE_FAILED) + "\n" + *obstacle);
        return {};
    }
    if (merge.join == JoinRecordings && !AreSmallEnough(sources)) return {};
    const CString suggestion = GetFolderOfPath(sources.front()) + "\\Merged" + merge.extension;
    const CString target = ChooseTarget(call.owner, FiltersFor({merge.extension}), suggestion, sources);
    if (target.empty()) return {};
    const auto write = [&](const CString& file, const ProgressCallback& onProgress) {
        return merge.join(file, sources, onProgress);
    };
    CString losses;
    const bool isDone =
        RunWithProgress(call.owner, LoadText(IDS_MERGING), [&](const ProgressCallback& onProgress) {
            losses = LossesOfMerge(sources, target);
            return WriteNewFilm(target, sources, write, onProgress);
        });
    // A failure returns the same empty text as a cancel, so RunMerge shows the list again in both
    // cases.
    return TellOutcome(isDone, IDS_MERGED, IDS_MERGE_FAILED, losses) ? target : "";
}

CString RunMerge(const ToolCall& call, const Merge& merge)
{
    // If the files can't be merged or the user cancels, the list opens again, so that it can be changed.
    for (CStringArray sources;;) {
        FileListDialog dialog(call.owner, merge.pattern);
        dialog.files = std::move(sources);
        if (dialog.DoModal() != IDOK) return {};
        sources = std::move(dialog.files);
        if (const CString target = MergeFiles(call, merge, sources); !target.empty()) return target;
    }
}

} // namespace

CString MergeAviFiles(const ToolCall& call)
{
    return RunMerge(call, {"*.avi", ".avi", UnreadableOf, JoinFilms});
}

CString MergeWmvFiles(const ToolCall& call)
{
    return RunMerge(call, {"*.wmv", ".wmv", WmvJoinObstacle, JoinWmvFiles});
}

CString MergeRecordings(const ToolCall& call)
{
    return RunMerge(call, {"*.wqz;*.exe", ".wqz", RecordingObstacle, JoinRecordings});
}

bool JoinRecordings(const CString& target, const CStringArray& sources, const ProgressCallback& onProgress)
{
    // The added 1 prevents a division by zero if all sizes are 0.
    const double total = 1 + double(SizeOf(sources));
    double done = 0;
    RecordingJoiner joiner;
    joiner.splicesMp3 = true;
    joiner.Begin(target, sources);
    for (const CString& path : sources) {
        // Each file gets a share of the progress by its size. Two equal files take about 0 to 0.4
        // and 0.4 to 0.8, and Finish takes the rest. exchange returns the old value as the start
        // and stores the new one as the end.
        const double from = std::exchange(done, done + GetFileSizeByName(path) * FramesShare / total);
        joiner.progress = PartOfWork(onProgress, from, done);
        if (!joiner.Add(path)) break;
    }
    // Also called after a failed Add. Its result alone decides what is returned.
    const bool isDone = joiner.Finish(PartOfWork(onProgress, FramesShare, 1));
    // The result is only a bool, so the reason for a recording that is too long is passed on
    // separately.
    if (joiner.LastError() == RecordingError::TooLong) NoteWriteError(RecordingIsFull);
    if (joiner.SourceWasDamaged()) ConvertedDamagedSource = true;
    return isDone;
}
