#include "spare/media/engine/transcodewithkeyboard.h"

#include <algorithm>

#include "media/engine/input/inputfile.h"
#include "media/engine/log.h"
#include "media/engine/progressreport.h"

// Returns whether the key stops the job.
static bool CheckKeyboard(int key)
{
    if (key == '?') Log(AV_LOG_INFO, "q: stop and complete the files\n?: list the keys\n");
    return key == 'q';
}

static void TakeSteps(ConversionJob& job, const std::function<bool()>& isStopped,
                      const std::function<void(int64_t done, int64_t total)>& progressCallback)
{
    ProgressReport report(job);
    bool isDone = false;
    while (!isDone && !isStopped()) {
        isDone = !job.Step();
        report.Update();
        if (progressCallback) progressCallback(job.Done(), job.Total());
    }
    job.Finish(!isDone);
    report.Finish();
}

void TranscodeWithKeyboard(ConversionJob& job, const std::function<int()>& readKey,
                           const std::function<void(int64_t done, int64_t total)>& progressCallback)
{
    job.Open();
    const bool readsKeys = job.settings.stdinInteraction && std::ranges::none_of(job.inputs, [](auto& input) {
                               return input->name.starts_with("pipe:");
                           });
    if (readsKeys) Log(AV_LOG_INFO, "Press [q] to stop, [?] for help\n");
    const bool isRecording = job.HasDevices();
    try {
        TakeSteps(
            job, [&] { return readsKeys && CheckKeyboard(readKey()); }, progressCallback);
    } catch (...) {
        // What was recorded from a device can't be recorded again, so keep it.
        if (isRecording) job.FinishAfterFailure();
        throw;
    }
}
