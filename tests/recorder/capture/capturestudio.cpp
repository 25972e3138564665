/*
 * Drives a recording session with simulated time, pictures and sound, so that a test decides which
 * moment is recorded. Start() hands the sources and a time function to the session and returns
 * when its threads have done their first rounds. From then on Pass() and Skip() add to the shared
 * atomic time and block until the capture and sound threads have gone round again and the frames
 * are written. After Finish() has waited for the files, the free functions turn them into numbers,
 * times and names that are easy to compare.
 */
#include "tests/recorder/capture/capturestudio.h"

#include "common/files/folders.h"
#include "recfile/recordingdocument.h"
#include "recfile/recordingreader.h"
#include "tests/support/witness.h"

class CaptureStudio::Pictures : public PictureSource
{
public:
    Pictures(CaptureStudio& studio, std::unique_ptr<PictureSource> real)
        : studio(studio), real(std::move(real))
    {
    }

    Result Grab(const DibCanvas& picture) override
    {
        // Until the first grab the id is 0, which no thread has, so readings of the time before it
        // don't count as rounds.
        studio.captureThread = GetCurrentThreadId();
        if (real) return real->Grab(picture);
        // At 10 frames per second, a time of 300000 microseconds gives 300000 * 10 / 1000000 = 3,
        // so the number in a picture tells when it was grabbed.
        const int number = int(std::llround(studio.now * studio.settings.frameRate / Second));
        std::ranges::copy(WitnessPicture(number, studio.size.cx, studio.size.cy), picture.Pixels().begin());
        if (studio.change) studio.change(picture);
        return Grabbed;
    }
    CRect Area() const override { return real ? real->Area() : CRect({}, studio.size); }

private:
    CaptureStudio& studio;
    const std::unique_ptr<PictureSource> real;
};

class CaptureStudio::Sound : public SoundSource
{
public:
    explicit Sound(CaptureStudio& studio)
        : studio(studio), rate(studio.settings.sampleRate), channels(studio.settings.Channels()),
          second(WitnessSound(rate, channels, 1000))
    {
    }

    bool Open() override { return true; }
    Samples Read() override
    {
        ++studio.soundRounds;
        const int64_t due = studio.now * rate / Second * channels;
        // The samples of the gap are left out, not made up for: given jumps to the present, and
        // this read returns nothing.
        if (due - given > 10 * rate) given = due; // a sleeping computer hears nothing
        Samples samples;
        // One second of sound is repeated. The index comes from the position since the start, so
        // the clicks stay in step with the clock after a gap too.
        for (; given < due; ++given) samples.push_back(second[given % second.size()]);
        // While the time stands still there is nothing to read, and without a pause the sound
        // thread would spin.
        if (samples.empty()) Sleep(1);
        return IsLost() ? Samples() : samples;
    }
    bool IsLost() const override { return studio.soundIsLost; }
    Samples Close() override { return Read(); }

private:
    CaptureStudio& studio;
    const int rate, channels;
    const Samples second;
    int64_t given = 0;
};

CaptureStudio::CaptureStudio(OutputFormat format)
{
    settings.outputFormat = format;
    settings.frameRate = 10;
    settings.recordCursor = false;
}

void CaptureStudio::Start()
{
    settings.recordingPath = settings.outputFolder + "\\take" + InfoOf(settings.outputFormat).extension;
    sources.pictures = std::make_unique<Pictures>(*this, std::move(sources.pictures));
    sources.sound = std::make_unique<Sound>(*this);
    sources.time = [this] {
        if (GetCurrentThreadId() == captureThread) ++captureRounds;
        return now.load();
    };
    // The sources are moved away here, so changes to them after Start() don't reach the session.
    session.emplace(settings, std::move(sources));
    session->Start();
    while (session->GetState() == RecordingSession::Preparing) Sleep(1);
    WaitForThreads();
}

// A round that begins after another has seen the new time finds the work done.
void CaptureStudio::WaitForThreads()
{
    const int capture = captureRounds + 2, sound = soundRounds + 2;
    const auto isBusy = [&] {
        return captureRounds < capture || (settings.recordSound && soundRounds < sound) ||
               (!writerIsStuck && session->UnwrittenFrames() > 0);
    };
    while (isBusy() && session->GetState() != RecordingSession::Saving) Sleep(1);
}

void CaptureStudio::Pass(int frames)
{
    for (int i = 0; i < frames; ++i) Skip(TimeOfFrame(1, settings.frameRate));
}

void CaptureStudio::Skip(int64_t microseconds)
{
    now += microseconds;
    WaitForThreads();
}

const RecordingResult& CaptureStudio::Finish()
{
    session->Stop();
    // The result is read after the session has signalled its end. There is no time limit, so a
    // session that hangs also hangs the test.
    WaitForSingleObject(session->Finished(), INFINITE);
    return session->Result();
}

std::vector<int> NumbersIn(const CString& path)
{
    RecordingReader reader;
    if (!reader.Open(path)) return WitnessNumbers(path);
    const DibCanvas canvas({reader.video.width, reader.video.height});
    std::vector<int> numbers;
    for (int frame = 0; frame < reader.video.frameCount; ++frame) {
        reader.Seek(frame, true);
        reader.DrawFrame(canvas, CRect({}, canvas.Size()));
        numbers.push_back(WitnessNumber(canvas.Pixels().data(), reader.video.width, reader.video.height));
    }
    return numbers;
}

std::vector<double> ClicksIn(const CString& path)
{
    RecordingDocument sound;
    if (!sound.Open(path)) return WitnessClicks(path);
    sound.outputRate = 44100;
    sound.outputChannels = 1;
    Samples samples;
    // A duration of 2.5 becomes 2500. If there is no stream, samples stays empty.
    if (!sound.Streams().empty()) sound.GetAudio(0, 0, int64_t(sound.Streams()[0].duration * 1000), samples);
    return WitnessClicks(samples, sound.outputRate, 1);
}

CString NamesIn(const CString& folder)
{
    CStringArray names = ListFilesInFolder(folder);
    // Sorted so that the expected text doesn't depend on the order in which the folder is listed.
    std::ranges::sort(names);
    CString all;
    for (const CString& name : names) all += (all.empty() ? "" : " ") + name;
    return all;
}

std::vector<int> Counting(int first, int last)
{
    // Both ends are included: 3 and 5 give 3, 4, 5. If first is greater than last, the list is
    // empty.
    std::vector<int> numbers;
    while (first <= last) numbers.push_back(first++);
    return numbers;
}

testing::AssertionResult AreNear(const std::vector<double>& found, const std::vector<double>& expected,
                                 double within)
{
    const auto isClose = [=](double one, double other) { return std::abs(one - other) <= within; };
    return testing::AssertionResult(std::ranges::equal(found, expected, isClose))
           << testing::PrintToString(found);
}
