/*
 * Predicts whether a film will fit into a recording or a Flash movie before it is produced, and
 * asks the user or throws if it won't. The frame count is checked first, as that costs nothing.
 * Then the size is compared with its upper bound, and only if that is too large are sample frames
 * composed and encoded to estimate it. The estimate plus the sound goes to the overload that asks,
 * which a caller with its own estimate can also use directly.
 */
#include "editor/render/export/recordingsize.h"

#include "editor/render/frames/compositor.h"
#include "formats/swfexporter.h"
#include "recfile/recordingwriter.h"
#include "recfile/stored/framecodec.h"

namespace {

constexpr int SoundBytesPerSecond = 128000 / 8;

// Returns the average size of the frames from this one on.
double FrameBytesFrom(int64_t first, const Production& production, const FrameClock& clock, CSize size,
                      const FrameFinish& finish, LayerReader& reader)
{
    // One complete picture is counted per 300 frames. If the first frame takes 300,000 bytes and
    // the other four 8,000 together, the result is 8,000 / 4 + 300,000 / 300 = 3,000 bytes per
    // frame.
    constexpr int count = 5, framesPerKey = 300;
    const ProjectContent& content = *production.items.content;
    const bool isFilm = ShowsFilms(content);
    std::optional<FrameEncoder> encoder;
    CString buffer;
    double key = 0, others = 0;
    for (int64_t frame = first; frame < first + count; ++frame) {
        // Keeps the progress at 0, but lets the user pause or stop during the estimate, as it
        // throws ExportStopped.
        production.Report(0);
        const int64_t time = content.sequence.FrameTimeAt(clock.TimeOf(frame));
        const SharedImage pixels =
            finish(ComposeFrame(content, production.libraries, time, size, reader.Read(content, time, true)))
                ->Pixels();
        if (!pixels->IsValid()) break;
        // Takes the size from the finished picture, because `finish` may have added bars to it.
        // Each call starts with a new encoder, so its first frame can't build on an earlier one.
        if (!encoder) encoder.emplace(pixels->Width(), pixels->Height());
        const PlainFrame plain =
            encoder->Encode(reinterpret_cast<const uint8_t*>(pixels->Row(0)), ptrdiff_t(pixels->Stride()), 4);
        (frame == first ? key : others) +=
            FrameRecordOverhead +
            (plain.data ? double(PackFrame(plain, isFilm, pixels->Width(), pixels->Height(), buffer).size())
                        : 0);
    }
    // The first frame is always a complete picture, which is rare if little changes.
    return others / (count - 1) + key / framesPerKey;
}

} // namespace

bool ShowsFilms(const ProjectContent& content)
{
    return std::ranges::any_of(content.sequence.tracks, [](const Track& track) {
        return std::ranges::any_of(track.items, [](const TimelineItem& item) {
            return item.itemKind == ItemKind::Video && !item.fromRecording;
        });
    });
}

int64_t EstimateRecordingBytes(const Production& production, const FrameClock& clock, CSize size,
                               const FrameFinish& finish)
{
    const int64_t duration = production.items.content->GetDuration(), frames = clock.CountIn(duration);
    const int64_t places = std::clamp<int64_t>(frames / 100, 2, 12); // takes 5% of a short production's time
    SourceFaults faults; // The production reports them when it gets there.
    LayerReader reader(faults, production.stop);
    double bytes = 0;
    // Samples start in the middle of equal parts: 1000 frames give 10 places, starting at frames
    // 50, 150 and so on up to 950.
    for (int64_t place = 0; place < places; ++place)
        bytes +=
            FrameBytesFrom(frames * (2 * place + 1) / (2 * places), production, clock, size, finish, reader);
    return int64_t(bytes / double(places) * double(frames));
}

// Returns the number of frames.
static int64_t CheckFrameCount(const Production& production, const ExportWriter& writer, int most,
                               const char* formats)
{
    const int64_t frames = writer.clock.CountIn(production.items.content->GetDuration());
    if (frames > most)
        throw ExportFailure{Format("This film has %lld frames, but %s can have at most %d. Please choose a "
                                   "lower frame rate, or MP4.",
                                   static_cast<long long>(frames), formats, most)};
    return frames;
}

void CheckFlashMovieFits(const Production& production, const ExportWriter& writer)
{
    CheckFrameCount(production, writer, SwfExporter::MaxFrames, "Flash movies");
}

void ConfirmRecordingFits(const Production& production, const ExportWriter& writer, CSize size,
                          const FrameFinish& finish)
{
    const int64_t frames =
        CheckFrameCount(production, writer, RecordingWriter::MaxFrames, "recordings and self-playing files");
    const int64_t soundBytes = SoundBytes(production, writer);
    const int64_t plainBytes = int64_t(FrameStride(writer.size.cx)) * writer.size.cy;
    // If even the worst case of packing fits, the slow estimate and the question are skipped.
    if (frames * int64_t(MostPackedBytes(size_t(plainBytes))) + soundBytes < MaxRecordingBytes) return;
    ConfirmRecordingFits(production,
                         EstimateRecordingBytes(production, writer.clock, size, finish) + soundBytes);
}

void ConfirmRecordingFits(const Production& production, int64_t bytes)
{
    if (bytes < MaxRecordingBytes) return;
    const CString question = Format(
        "This film will probably need %.1f GB, but recordings and self-playing files can have at most 2 "
        "GB.\nIt may fit with a smaller size or frame rate, and MP4 has no such limit.\nTry it anyway?",
        double(bytes) / (1 << 30));
    // Here "No", and thus Esc, ends the production, while FileSizeCheck asks the other way round
    // to keep a film that is partly written.
    if (!production.ask(question)) throw ExportStopped();
}

int64_t SoundBytes(const Production& production, const ExportWriter& writer)
{
    const int64_t duration = production.items.content->GetDuration();
    // Multiplying first keeps parts of a second: 1500 ms give 24,000 bytes.
    return writer.sound.IsValid() ? duration * SoundBytesPerSecond / 1000 : 0;
}
