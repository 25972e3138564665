// The time of a recording that is being played, and its sound with it: pictures follow what is heard.
#pragma once

#include "audio/waveoutput.h"
#include "recfile/recordingdocument.h"

class RecordingClock
{
public:
    // It then stands at the start.
    bool Open(const CString& path, const CString& password, int64_t lengthMs);
    // Stands at that time.
    void Set(int64_t milliseconds);
    void Run();
    void Pause() { output.Pause(); }
    int64_t Now();
    // A sound device played since the last Set, and is gone.
    bool HasLostItsSound() const { return output.IsOpen() && output.IsOutputLost(); }
    int64_t Length() const { return length; }
    // There is sound to play, but no device for it, or none any more.
    bool LacksDevice() const { return !document.Streams().empty() && output.IsOpen() && output.IsSilent(); }

    std::function<std::unique_ptr<OutputDevice>(const PcmFormat&)> openDevice = WaveOutput().openDevice;

private:
    int Refill(AudioBlock& block);

    RecordingDocument document; // the output's thread has it while that is open
    int64_t length = 0, start = 0, sent = 0;
    WaveOutput output;
};
