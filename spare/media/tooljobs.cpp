#include "spare/media/tooljobs.h"

#include <algorithm>
#include <functional>

#include "common/drawing/imagefiles.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/process.h"
#include "common/system/waiting.h"
#include "common/text/numbers.h"
#include "common/text/time.h"
#include "framework/file.h"
#include "media/framegrabs.h"
#include "spare/common/fileaccess.h"
#include "spare/media/bitmaphandle.h"

namespace {

CString Seconds(int64_t milliseconds)
{
    return Format("%lld.%03d", static_cast<long long>(milliseconds / 1000), int(milliseconds % 1000));
}

// Returns whether the process has ended successfully.
bool WaitForTool(const CHandle& process, const std::stop_token& stop)
{
    if (!process) return false;
    const auto hasEnded = [&] { return WaitForSingleObject(process, 0) == WAIT_OBJECT_0; };
    if (!WaitWithMessages([&] { return hasEnded() || stop.stop_requested(); }, INFINITE) || !hasEnded()) {
        TerminateProcess(process, 1);
        WaitForSingleObject(process, 5000); // it keeps its file open until it has ended
        return false;
    }
    DWORD code = 1;
    return GetExitCodeProcess(process, &code) && code == 0;
}

struct TemporaryFile
{
    // `folder` must end with a backslash.
    explicit TemporaryFile(const CString& folder, const CString& ending = ".dat")
        : path(folder + NewGuidString() + ending)
    {
    }
    TemporaryFile(const TemporaryFile&) = delete;
    // Repeats the deletion, because a virus scanner or Windows may have the file open for a moment.
    ~TemporaryFile()
    {
        WaitWithMessages([this] { return ForceDeleteFile(path) || !FileExists(path); }, 2000);
    }

    const CString path;
};

// The job writes a temporary file next to the output, which is renamed if the job succeeds.
bool WriteOutput(const CString& output, const std::function<bool(const CString& path)>& job)
{
    // Checks now whether the file is locked, not only after the whole job.
    if (FileExists(output) && !CanBeReplaced(output)) return false;
    // The tool chooses the format by the extension.
    const TemporaryFile file(output.substr(0, output.find_last_of("\\/") + 1), GetFileExtension(output));
    return job(file.path) && MoveOver(file.path, output);
}

bool RunTool(const CString& toolFolder, CStringArray arguments, const CString& output,
             const std::stop_token& stop)
{
    return WriteOutput(output, [&](const CString& path) {
        arguments.push_back(path);
        return WaitForTool(RunCommandLine(toolFolder + "\\ffmpeg.exe", arguments), stop);
    });
}

bool JoinStreams(const CString& toolFolder, const CStringArray& inputs, const CStringArray& options,
                 const CString& output, const std::stop_token& stop)
{
    CStringArray arguments;
    for (const CString& input : inputs) arguments.insert(arguments.end(), {"-i", input});
    arguments.insert(arguments.end(), options.begin(), options.end());
    return RunTool(toolFolder, arguments, output, stop);
}

// Returns nothing if the tool fails.
std::optional<CString> RunAndListen(const ToolFolders& folders, const CStringArray& arguments,
                                    const std::stop_token& stop, bool mayFail = false)
{
    const TemporaryFile log(folders.temporary + "\\");
    const bool isDone =
        WaitForTool(RunRedirected(folders.tool + "\\ffmpeg.exe", arguments, {.log = log.path}), stop);
    if (!isDone && !mayFail) return {};
    return ReadTextFile(log.path);
}

// Returns the duration of the pictures that were written, which is the last "time=" in the text.
int64_t WrittenTime(const CString& text)
{
    const size_t time = text.rfind("time=");
    return time == CString::npos ? 0 : std::llround(ParseDuration(text.substr(time + 5)) * 1000);
}

} // namespace

bool TranscodeRangeWithTool(const CString& toolFolder, const CString& input, int64_t start, int64_t length,
                            const CString& output, std::stop_token stop)
{
    CStringArray arguments{"-i", input};
    if (start > 0) arguments.insert(arguments.end(), {"-ss", Seconds(start)});
    if (length > 0) arguments.insert(arguments.end(), {"-t", Seconds(length)});
    return RunTool(toolFolder, arguments, output, stop);
}

bool CutWithTool(const CString& toolFolder, const CString& input, const CString& output, int64_t start,
                 int64_t length, bool audioOnly, std::stop_token stop)
{
    CStringArray arguments{"-i", input, "-ss", Seconds(start), "-t", Seconds(length)};
    if (audioOnly) arguments.push_back("-vn");
    return RunTool(toolFolder, arguments, output, stop);
}

bool MixAudioWithTool(const CString& toolFolder, const CStringArray& inputs, const CString& output,
                      std::stop_token stop)
{
    const CString mix = Format("amix=inputs=%zu:duration=first:dropout_transition=3", inputs.size());
    return JoinStreams(toolFolder, inputs, {"-filter_complex", mix}, output, stop);
}

bool MuxCopyWithTool(bool copy, const CString& toolFolder, const CStringArray& inputs, const CString& output,
                     std::stop_token stop)
{
    const CStringArray options = copy ? CStringArray{"-vcodec", "copy", "-acodec", "copy"} : CStringArray();
    return JoinStreams(toolFolder, inputs, options, output, stop);
}

bool ConcatenateFiles(const CStringArray& inputs, const CString& output)
{
    return !inputs.empty() && WriteOutput(output, [&](const CString& path) {
        return std::ranges::all_of(inputs,
                                   [&](const CString& input) { return CopyFileTail(path, input, -1, 0); });
    });
}

std::optional<int64_t> RunFrameGrabTool(const ToolFolders& folders, const CString& input,
                                        const CString& output, int64_t time, int count, std::stop_token stop)
{
    if (IsRecordingName(input)) {
        const ImagePtr frame = GrabFrameAt(input, nullptr, 0, time);
        if (!frame || !SaveImageAs(*frame, "image/bmp", output)) return {};
        return time;
    }
    CStringArray arguments{"-i",  input,         "-f",       "image2",
                           "-ss", Seconds(time), "-vframes", std::to_string(count)};
    if (output.empty()) {
        arguments.insert(arguments.end(), {"-vcodec", "mjpeg", "-y", folders.temporary + "\\%d.dat"});
        const std::optional<CString> text = RunAndListen(folders, arguments, stop);
        return text ? std::optional(time + WrittenTime(*text)) : std::nullopt;
    }
    std::optional<CString> text;
    const bool isDone = WriteOutput(output, [&](const CString& path) {
        arguments.push_back(path);
        text = RunAndListen(folders, arguments, stop);
        return text.has_value();
    });
    return isDone ? std::optional(time + WrittenTime(*text)) : std::nullopt;
}

bool GrabFrameToFile(const ToolFolders& folders, const CString& input, const CString& output, int64_t time)
{
    return RunFrameGrabTool(folders, input, output, time).has_value();
}

bool GrabFrameWithTool(const ToolFolders& folders, const CString& input)
{
    const TemporaryFile frame(folders.temporary + "\\");
    return GrabFrameToFile(folders, input, frame.path, 0);
}

ImagePtr GrabFrameImageWithTool(const ToolFolders& folders, const CString& input, int64_t time)
{
    const TemporaryFile frame(folders.temporary + "\\");
    return GrabFrameToFile(folders, input, frame.path, time) ? LoadImageFromFile(frame.path) : nullptr;
}

CBitmap GrabFrameBitmapWithTool(const ToolFolders& folders, const CString& input, int64_t time)
{
    return ToBitmapHandle(GrabFrameImageWithTool(folders, input, time), Gdiplus::Color::White);
}

ImagePtr MakeThumbnailWithTool(const ToolFolders& folders, const CString& input, int64_t time)
{
    return ResizeImage(GrabFrameImageWithTool(folders, input, time).get(), 60, 60);
}

CBitmap MakeThumbnailBitmapWithTool(const ToolFolders& folders, const CString& input, int64_t time)
{
    return ToBitmapHandle(MakeThumbnailWithTool(folders, input, time), Gdiplus::Color::White);
}

CString DescribeWithTool(const ToolFolders& folders, const CString& input)
{
    // The tool describes the input before it complains about the missing output.
    return RunAndListen(folders, {"-i", input}, {}, true).value_or(CString());
}

bool IsVideoFileExtension(const CString& path)
{
    constexpr const char* extensions[]{".avi", ".mpg", ".mp4", ".flv", ".swf", ".3gp", ".mov"};
    return std::ranges::any_of(extensions, [&](const char* known) { return HasExtension(path, known); });
}
