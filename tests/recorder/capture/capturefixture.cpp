/*
 * Runs a recording session on a clock that stands still until a test moves it, and feeds it
 * generated pictures and sound. Start() wraps the picture source, makes the sound source and the
 * clock, and moves them into the session, so replacement sources must be set before it. The
 * session's threads call back into these objects, which raise atomic counters. After each step of
 * the clock, WaitForThreads() watches the counters and the unwritten frames to see that the new
 * time has been processed. Finish() ends the session, and the free functions then read its files
 * back as picture numbers and click times.
 */
#include "tests/recorder/capture/capturefixture.h"

#include "common/files/folders.h"
#include "recfile/recordingdocument.h"
#include "recfile/recordingreader.h"
#include "tests/support/testclip.h"

class CaptureFixture::Pictures : public PictureSource
{
public:
    Pictures(CaptureFixture& fixture, std::unique_ptr<PictureSource> real)
        : fixture(fixture), real(std::move(real))
    {
    }

    Result Grab(const DibCanvas& picture) override
    {
        fixture.captureThread = GetCurrentThreadId();
        // A source that a test has set replaces the clip, and its pictures are not passed to
        // change.
        if (real) return real->Grab(picture);
        const int number = int(std::llround(fixture.now * fixture.settings.frameRate / Second));
        std::ranges::copy(TestClipPicture(number, fixture.size.cx, fixture.size.cy),
                          picture.Pixels().begin());
        if (fixture.change) fixture.change(picture);
        return Grabbed;
    }
    CRect Area() const override { return real ? real->Area() : CRect({}, fixture.size); }
    bool IsGone() const override { return real && real->IsGone(); }
    void Watch() override
    {
        if (real) real->Watch();
    }
    ShownPart Shown() const override { return real ? real->Shown() : PictureSource::Shown(); }

private:
    CaptureFixture& fixture;
    const std::unique_ptr<PictureSource> real;
};

class CaptureFixture::Sound : public SoundSource
{
public:
    explicit Sound(CaptureFixture& fixture)
        : fixture(fixture), rate(fixture.settings.sampleRate), channels(fixture.settings.Channels()),
          second(TestClipSound(rate, channels, 1000))
    {
    }

    bool Open() override
    {
        Sleep(fixture.soundOpensFor);
        // The first grab sets this id, so a value other than 0 means that a picture was grabbed
        // while the device was still opening.
        fixture.recordedBeforeSound = fixture.captureThread != 0;
        return !fixture.soundIsBusy;
    }
    Samples Read() override
    {
        ++fixture.soundRounds;
        // Counts the samples of all channels: half a second at 44100 Hz in stereo gives 22050 * 2
        // = 44100. Multiplying by the channels last means that a read ends with a complete set of
        // channels.
        const int64_t due = fixture.now * rate / Second * channels;
        if (due - given > 10 * rate) given = due; // while the computer sleeps, no sound is recorded
        Samples samples;
        for (; given < due; ++given) samples.push_back(second[given % second.size()]);
        if (samples.empty()) Sleep(1);
        if (fixture.soundIsMuted) std::ranges::fill(samples, int16_t(0));
        // The samples are already counted in given, so sound from a time without a device is not
        // delivered later.
        return IsLost() ? Samples() : samples;
    }
    bool IsLost() const override { return fixture.soundIsLost || fixture.soundIsBusy; }
    Samples Close() override { return Read(); }

private:
    CaptureFixture& fixture;
    const int rate, channels;
    const Samples second;
    int64_t given = 0;
};

CaptureFixture::CaptureFixture(OutputFormat format)
{
    settings.outputFormat = format;
    settings.frameRate = 10;
    settings.recordCursor = false;
}

void CaptureFixture::Start()
{
    settings.recordingPath = settings.outputFolder + "\\" + name + InfoOf(settings.outputFormat).extension;
    sources.pictures = std::make_unique<Pictures>(*this, std::move(sources.pictures));
    sources.sound = std::make_unique<Sound>(*this);
    // Readings by other threads must not count, or a wait could end before the capture thread has
    // seen the new time.
    sources.clock = std::make_shared<SessionClock>([this] {
        if (GetCurrentThreadId() == captureThread) ++captureRounds;
        return now.load();
    });
    session.emplace(settings, std::move(sources));
    session->Start();
    while (session->GetState() == RecordingSession::Preparing) Sleep(1);
    WaitForThreads();
}

// Waits for two rounds of each thread. The second one has started after the time was changed.
void CaptureFixture::WaitForThreads()
{
    const int capture = captureRounds + 2, sound = soundRounds + 2;
    // Sound rounds are awaited only if sound is recorded, and unwritten frames only if the writer
    // isn't held up by the test. Otherwise the wait would not end.
    const auto isBusy = [&] {
        return captureRounds < capture || (settings.recordSound && soundRounds < sound) ||
               (!writerIsStuck && session->UnwrittenFrames() > 0);
    };
    while (isBusy() && session->GetState() != RecordingSession::Saving) Sleep(1);
}

void CaptureFixture::Pass(int frames)
{
    for (int i = 0; i < frames; ++i) Skip(TimeOfFrame(1, settings.frameRate));
}

void CaptureFixture::Skip(int64_t microseconds)
{
    // The clock moves before the rounds are counted. In the other order, both awaited rounds could
    // have seen the old time.
    now += microseconds;
    WaitForThreads();
}

const RecordingResult& CaptureFixture::Finish()
{
    session->Stop();
    WaitForSingleObject(session->Finished(), INFINITE);
    return session->Result();
}

std::vector<int> NumbersIn(const CString& path)
{
    RecordingReader reader;
    // A file that the reader can't open, such as a film, is decoded by FrameNumbers() instead.
    if (!reader.Open(path)) return FrameNumbers(path);
    const DibCanvas canvas({reader.video.width, reader.video.height});
    std::vector<int> numbers;
    for (int frame = 0; frame < reader.video.frameCount; ++frame) {
        reader.Seek(frame, true);
        reader.DrawFrame(canvas, CRect({}, canvas.Size()));
        numbers.push_back(FrameNumber(canvas.Pixels().data(), reader.video.width, reader.video.height));
    }
    return numbers;
}

std::vector<double> ClicksIn(const CString& path)
{
    RecordingDocument sound;
    if (!sound.Open(path)) return ClickTimes(path);
    sound.outputRate = 44100;
    sound.outputChannels = 1;
    Samples samples;
    if (!sound.Streams().empty()) sound.GetAudio(0, 0, int64_t(sound.Streams()[0].duration * 1000), samples);
    return ClickTimes(samples, sound.outputRate, 1);
}

CString NamesIn(const CString& folder)
{
    CStringArray names = ListFilesInFolder(folder);
    std::ranges::sort(names);
    CString all;
    for (const CString& name : names) all += (all.empty() ? "" : " ") + name;
    return all;
}

std::vector<int> Counting(int first, int last)
{
    std::vector<int> numbers;
    while (first <= last) numbers.push_back(first++);
    return numbers;
}

testing::AssertionResult AreNear(const std::vector<double>& found, const std::vector<double>& expected,
                                 double within)
{
    const auto isClose = [=](double one, double other) { return std::abs(one - other) <= within; };
    // Lists of different lengths are unequal too, so a missing or an additional click also fails.
    return testing::AssertionResult(std::ranges::equal(found, expected, isClose))
           << testing::PrintToString(found);
}
