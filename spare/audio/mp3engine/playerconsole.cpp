/*
 * Shows a status line during playback and turns keys into actions. Each frame's bit rate is
 * recorded, and the line is renewed when the playing time reaches another second. Keys either
 * change an option and let playback continue, or set `control` and return a flow that leaves the
 * current file. Pausing blocks until the next key, which is then handled in the same way.
 */
#include "spare/audio/mp3engine/mp3engineplayer.h"

#include <cmath>

// Shows the progress of the player and handles its keys.

namespace {

constexpr int mostVbr = 512;

CString Counted(uint32_t count, const char* one, const char* many)
{
    return Format("%u %s", count, count == 1 ? one : many);
}

CString ModeName(Mp3Frame frame)
{
    constexpr const char *names[]{"stereo", "joint stereo", "dual channel", "single channel"},
        *kinds[]{" (LR)", " (I)", " (MS)", " (MS+I)"};
    // The mode is in bits 6 and 7, and bits 4 and 5 matter only for joint stereo. A lowest byte of
    // 0x60 gives "joint stereo (MS)".
    const uint32_t mode = frame.header >> 6 & 3;
    return CString(names[mode]) + (mode == 1 ? kinds[frame.header >> 4 & 3] : "");
}

} // namespace

void Mp3EnginePlayer::FollowBitRate(Mp3Frame frame)
{
    shownFrame = frame;
    const uint64_t rate = uint64_t(frame.BitRate());
    // A rate of 0 means that there is no earlier frame, so the first one isn't a change.
    const bool hasChanged = file.bitRate && file.bitRate != rate;
    // After a single change, the file counts as variable until 128 frames in a row keep their
    // rate. The limit bounds this to 512 frames after many changes.
    file.vbr = std::clamp(file.vbr + (hasChanged ? 128 : -1), 0, mostVbr);
    file.bitRate = rate;
    file.bitRates += rate;
    ++file.bitRateCount;
    if (total.time / EngineSecond != shownSecond) ShowPlaying();
}

CString Mp3EnginePlayer::PositionText() const
{
    EngineTime time = options.shownTime == Mp3EngineOptions::Overall ? total.time : file.all.time;
    if (options.shownTime == Mp3EngineOptions::Remaining) {
        // Without a known length, the size and the rate give an estimate: 4,800,000 bytes at 128
        // kbps last 300 seconds. For a variable rate, the average so far is used.
        const uint64_t rate = file.vbr ? file.bitRates / file.bitRateCount : file.bitRate;
        const EngineTime whole =
            file.time || !rate ? file.time
                               : EngineTime(double(file.bytes) * 8 / double(rate * 1000) * EngineSecond);
        time = whole - time;
    }
    // The sign comes from the unrounded time, so the text can be negative when playback runs past
    // the estimated length.
    const auto seconds = uint32_t(std::abs(time) / EngineSecond);
    return Format("%s%02u:%02u:%02u", time < 0 ? "-" : " ", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

void Mp3EnginePlayer::ShowMessage(CString message, bool stays)
{
    // Marks this second as shown, so that FollowBitRate doesn't replace the message before the
    // next one.
    shownSecond = total.time / EngineSecond;
    console.ShowStatus(PositionText() + " " + message);
    lastingMessage = stays ? std::move(message) : "";
}

void Mp3EnginePlayer::ShowPlaying()
{
    // The message is shown again with the new position, and passing true keeps it for the
    // following seconds.
    if (!lastingMessage.empty()) return ShowMessage(lastingMessage, true);
    constexpr const char* layers[]{"I", "II", "III"};
    const Mp3Frame frame = shownFrame;
    const CString rate = file.vbr ? Format("VBR (avg %u kbps)", uint32_t(file.bitRates / file.bitRateCount))
                                  : Format("%u kbps", uint32_t(file.bitRate));
    ShowMessage(Format("Layer %s, %s, %d Hz, %s, %s", layers[frame.Layer() - 1], rate.c_str(),
                       frame.SampleRate(), ModeName(frame).c_str(),
                       frame.header >> 16 & 1 ? "no CRC" : "CRC"));
}

void Mp3EnginePlayer::ShowSummary()
{
    const AudioStatistics& loudness = file.loudness;
    // `peakSample` stops at full scale, so the part that was cut off is added. Half of full scale
    // gives -6.0 dB, and silence is handled below because it has no logarithm.
    const double peak = double(loudness.peakSample + int64_t(loudness.peakClipping)) / FullScale;
    // 37234 tenths are shown as 1:02:03.4.
    const auto tenths = uint32_t(file.played.time / (EngineSecond / 10));
    console.ShowStatus(Format("%s (%u:%02u:%02u.%u), %s dB peak amplitude, %s\n",
                              Counted(file.played.frames, "frame decoded", "frames decoded").c_str(),
                              tenths / 36000, tenths / 600 % 60, tenths / 10 % 60, tenths % 10,
                              peak > 0 ? Format("%+.1f", 20 * std::log10(peak)).c_str() : "-inf",
                              Counted(loudness.clippedSamples, "clipped sample", "clipped samples").c_str()));
}

Flow Mp3EnginePlayer::HandleKeys()
{
    const int key = readKey ? readKey(false) : -1;
    return key < 0 ? Flow::Continue : HandleKey(key);
}

Flow Mp3EnginePlayer::Leave(Control newControl)
{
    control = newControl;
    // Drops the sound that is still waiting, so that the key takes effect at once. A failure of
    // the output gives Break instead of Stop.
    return !output || output->Stop(true) ? Flow::Stop : Flow::Break;
}

Flow Mp3EnginePlayer::HandleKey(int key)
{
    constexpr int ctrlC = 3, ctrlN = 14, ctrlP = 16;
    constexpr EngineTime beginning = 4 * EngineSecond;
    constexpr double step = 0.5;
    // WaitPaused sets Again before it passes on a key. Going back from a stopped file therefore
    // always chooses the previous one, as it does in the first four seconds.
    const bool isStopped = control == Again;
    switch (key) {
    case 'q':
    case 'Q':
    case 'x':
    case ctrlC:
        return Leave(Quit);
    case 'f':
    case '>':
    case ctrlN:
        return Leave(Next);
    case 'b':
    case '<':
    case ctrlP:
        return Leave(isStopped || file.played.time < beginning ? Previous : Again);
    case 's':
        return WaitPaused(true);
    case 'p':
        return WaitPaused(false);
    case '1':
        options.channels = Mp3EngineOptions::Left;
        break;
    case '2':
        options.channels = Mp3EngineOptions::Right;
        break;
    case '+':
        options.amplification += step;
        break;
    case '-':
        options.amplification -= step;
        break;
    case '_':
        options.amplification = 0;
        break;
    // Changes nothing, but the code after the switch then shows the current gain.
    case '=':
        break;
    case 'i':
    case '?':
        if (options.verbosity < 1) console.ShowStatus(path + "\n");
        break;
    case 't': {
        constexpr Mp3EngineOptions::ShownTime next[]{Mp3EngineOptions::Remaining, Mp3EngineOptions::Overall,
                                                     Mp3EngineOptions::Current};
        constexpr const char* names[]{"[Overall Time]", "[Current Time]", "[Current Time Remaining]"};
        // Both tables are indexed by the value of `shownTime`, so they must follow the order of
        // its enumeration.
        options.shownTime = next[options.shownTime];
        if (options.verbosity > 0) ShowMessage(names[options.shownTime]);
        break;
    }
    default:
        return Flow::Continue;
    }
    if (CString("+-_=").find(char(key)) != CString::npos) {
        const double decibels = SetGain();
        if (options.verbosity > 0) ShowMessage(Format("%+.1f dB gain", decibels));
    }
    return Flow::Continue;
}

// Waits for a key. The same key continues, and any other one also has its normal effect.
Flow Mp3EnginePlayer::WaitPaused(bool stops)
{
    if (output && !output->Stop(stops)) return Flow::Break;
    console.ShowStatus(Format(" --%s--", stops ? "Stopped" : "Paused"));
    // Must come before HandleKey, which may replace it with Next, Previous or Quit.
    if (stops) control = Again;
    const int key = readKey(true);
    if (key < 0) return Flow::Break;
    const Flow flow = key == 'p' ? Flow::Continue : HandleKey(key);
    // The waiting sound was dropped when stopping, so the file can't simply go on. A key such as
    // '+' takes effect and then Stop ends this pass, with `control` still Again.
    return stops && flow == Flow::Continue ? Flow::Stop : flow;
}
