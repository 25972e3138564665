/*
 * Builds command lines for ffmpeg and runs each one to its end. RunTool adds the output path last,
 * waits until the process has ended or a stop is asked for, and keeps the written file only after
 * exit code 0.
 */
#include "media/spare/tooljobs.h"

#include "common/system/process.h"
#include "common/system/waiting.h"
#include "media/engine/output/localfile.h"

static CString Seconds(int64_t milliseconds)
{
    return Format("%lld.%03d", static_cast<long long>(milliseconds / 1000), int(milliseconds % 1000));
}

static bool RunTool(const CString& toolFolder, CStringArray arguments, const CString& output,
                    std::stop_token stop)
{
    PendingFile file(output, true);
    arguments.push_back(file.WritePath());
    const CHandle process = RunCommandLine(toolFolder + "\\ffmpeg.exe", arguments);
    if (!process) return false;
    const auto hasEnded = [&] { return WaitForSingleObject(process, 0) == WAIT_OBJECT_0; };
    // hasEnded is asked once more, because the wait also succeeds on a stop request. A tool that
    // has ended by then counts as finished, even if the stop came too.
    if (!WaitWithMessages([&] { return hasEnded() || stop.stop_requested(); }, INFINITE) || !hasEnded()) {
        TerminateProcess(process, 1);
        WaitForSingleObject(process, 5000); // until then it keeps its file
        return false;
    }
    DWORD code = 1;
    if (!GetExitCodeProcess(process, &code) || code != 0) return false;
    try {
        file.Keep();
    } catch (const JobError&) {
        return false;
    }
    return true;
}

bool TranscodeRangeWithTool(const CString& toolFolder, const CString& input, int64_t start, int64_t length,
                            const CString& output, std::stop_token stop)
{
    CStringArray arguments{"-i", input};
    // After "-i" both options apply to the output: ffmpeg reads from the beginning and drops what
    // lies before the start.
    if (start > 0) arguments.insert(arguments.end(), {"-ss", Seconds(start)});
    if (length > 0) arguments.insert(arguments.end(), {"-t", Seconds(length)});
    return RunTool(toolFolder, arguments, output, stop);
}

bool MixAudioWithTool(const CString& toolFolder, const CStringArray& inputs, const CString& output,
                      std::stop_token stop)
{
    CStringArray arguments;
    for (const CString& input : inputs) arguments.insert(arguments.end(), {"-i", input});
    arguments.insert(
        arguments.end(),
        {"-filter_complex", Format("amix=inputs=%zu:duration=first:dropout_transition=3", inputs.size())});
    return RunTool(toolFolder, arguments, output, stop);
}
