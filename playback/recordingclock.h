// The clock of a recording during playback. It also plays the sound, and the pictures follow what is heard.
#pragma once

#include "audio/waveoutput.h"
#include "recfile/recordingdocument.h"

class RecordingClock
{
public:
    // The clock is then stopped at the start.
    bool Open(const CString& path, const CString& password, int64_t lengthMs);
    // Stops the clock at this time.
    void Set(int64_t milliseconds);
    void Run();
    void Pause() { output.Pause(); }
    int64_t Now();
    // Returns whether a device has played sound since the last Set and was then removed.
    bool HasLostItsSound() const { return output.IsOpen() && output.IsOutputLost(); }
    int64_t Length() const { return length; }
    // Returns whether some of the sound could not be decoded, and was replaced by silence.
    bool HasUnreadableSound() const { return isUnreadable; }
    // Returns whether there is sound but no device to play it.
    bool LacksDevice() const { return !document.Streams().empty() && output.IsOpen() && output.IsSilent(); }

    std::function<std::unique_ptr<OutputDevice>(const PcmFormat&)> openDevice = WaveOutput().openDevice;

private:
    int Refill(AudioBlock& block);

    RecordingDocument document; // used by the output's thread while the output is open
    int64_t length = 0, start = 0, sent = 0;
    std::atomic<bool> isUnreadable = false;
    WaveOutput output;
};
