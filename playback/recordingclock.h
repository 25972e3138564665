// The clock of a recording during playback. It also plays the sound, and the pictures follow what is heard.
//
// No function waits for the file or the sound card, because they may not respond.
#pragma once

#include "audio/backgroundoutput.h"
#include "recfile/recordingdocument.h"

class RecordingClock
{
public:
    // The clock is then stopped at the start.
    void Open(std::unique_ptr<RecordingDocument> document, int64_t lengthMs);
    // Stops the clock at this time.
    void Set(int64_t milliseconds);
    void Run();
    void Pause() { output.SetPaused(true); }
    int64_t Now();
    // Returns whether a device has played sound since the last Set and was then removed.
    bool HasLostItsSound() const { return output.Playing() && output.Playing()->IsOutputLost(); }
    int64_t Length() const { return sound->length; }
    // Returns whether some of the sound could not be decoded, and was replaced by silence.
    bool HasUnreadableSound() const { return sound->isUnreadable; }
    bool HasLostFile() const { return sound->isFileLost; }
    // Returns whether there is sound but no device to play it.
    bool LacksDevice() const { return HasSound() && output.Playing() && output.Playing()->IsSilent(); }

    // Returns the format in which devices play the sound.
    PcmFormat SoundFormat() const;

    std::function<std::unique_ptr<OutputDevice>(const PcmFormat&)> openDevice = WaveOutput().openDevice;

private:
    // A stopped output may still be reading while the next one plays.
    struct Sound
    {
        int Refill(AudioBlock& block, int64_t& sent);

        std::mutex lock;
        std::unique_ptr<RecordingDocument> document;
        int64_t length = 0;
        std::atomic<bool> isUnreadable = false, isFileLost = false;
    };
    bool HasSound() const { return sound->document && !sound->document->Streams().empty(); }

    std::shared_ptr<Sound> sound = std::make_shared<Sound>();
    int64_t start = 0;
    BackgroundOutput output;
};
