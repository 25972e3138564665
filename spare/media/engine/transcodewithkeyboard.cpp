#include "spare/media/engine/transcodewithkeyboard.h"

#include <algorithm>
#include <iostream>

#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/output/videostream.h"
#include "media/engine/output/outputfile.h"
#include "media/engine/progressreport.h"
#include "spare/media/engine/keycommands.h"

namespace {

StepProgress ProgressOf(const ConversionJob& job)
{
    StepProgress progress{.total = job.Total()};
    const OutputStream* last = nullptr;
    for (auto& output : job.outputs)
        for (auto& stream : output->streams) {
            if (stream->Type() == AVMEDIA_TYPE_VIDEO) progress.videoBytes += stream->bytes;
            if (!last || (!stream->hasEnded && stream->position < last->position)) last = stream.get();
        }
    if (!last) return progress;
    progress.file = last->file.index;
    progress.frame = last->frameNumber;
    progress.position = std::max<int64_t>(last->position, 0);
    const double seconds = double(progress.position) / AV_TIME_BASE;
    if (seconds > 1) progress.framesPerSecond = int(double(progress.frame) / seconds);
    progress.videoKbits = double(progress.videoBytes) * 8 / std::max(seconds, 0.01) / 1000;
    if (const auto* const video = dynamic_cast<const VideoStream*>(last)) progress.quality = video->quality;
    return progress;
}

void TakeSteps(ConversionJob& job, bool readsKeys, const TranscodeCallbacks& callbacks)
{
    ProgressReport report(job);
    KeyCommands keys(job);
    bool isDone = false;
    while (!isDone && !(readsKeys && keys.CheckKeyboard(callbacks.readKey()))) {
        isDone = !job.Step();
        report.Update();
        callbacks.onStep(ProgressOf(job));
    }
    if (isDone) callbacks.onEnd(false, ErrorText(AVERROR_EOF));
    job.Finish(!isDone);
    report.Finish();
}

} // namespace

bool AskOverwrite(const CString& name)
{
    std::cerr << "File '" << name << "' already exists. Overwrite? [y/N] " << std::flush;
    CString answer;
    std::getline(std::cin, answer);
    return answer.starts_with('y') || answer.starts_with('Y');
}

void TranscodeWithKeyboard(ConversionJob& job, const TranscodeCallbacks& callbacks)
{
    job.Open();
    const bool readsKeys = job.settings.stdinInteraction && std::ranges::none_of(job.inputs, [](auto& input) {
                               return input->name.starts_with("pipe:");
                           });
    if (readsKeys) Log(AV_LOG_INFO, "Press [q] to stop, [?] for help\n");
    const bool isRecording = job.HasDevices();
    try {
        TakeSteps(job, readsKeys, callbacks);
    } catch (const std::exception& error) {
        // What was recorded from a device can't be recorded again, so keep it.
        if (isRecording) job.FinishAfterFailure();
        callbacks.onEnd(true, error.what());
        throw;
    }
}
