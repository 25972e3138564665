/*
 * Writes an export as a recording of the program's own format, first to a temporary file. Open
 * comes before all frames and sound, because it decides whether captions are drawn into the
 * pictures or left to the player. Frames then arrive as pictures in AddFrame, or CopyFrames takes
 * them from a recording. Finish closes the file and has it delivered as the target.
 */
#include "editor/render/export/ownformatwriter.h"

#include <utility>

#include "audio/captureparams.h"
#include "common/files/fileaccess.h"
#include "editor/places.h"
#include "editor/render/export/recordingsize.h"
#include "editor/render/sound/soundmixer.h"
#include "recfile/writing/rangecopy.h"

namespace {

// In the order of the tracks and then of the time.
CStringArray RecordingsOf(const Sequence& sequence)
{
    // Each recording is listed once, where it first appears. Open uses the first one as the model
    // of the new file.
    CStringArray paths;
    for (const Track& track : sequence.tracks)
        for (const TimelineItem& item : track.items)
            if (item.fromRecording && item.itemKind == ItemKind::Video &&
                !std::ranges::count(paths, item.sourcePath))
                paths.push_back(item.sourcePath);
    return paths;
}

// Returns whether the player can draw the text and the image of the recordings over a film that consists of
// these frames, and shows the same as the preview. Otherwise they must become part of the pictures.
bool CanPlayerDrawCaptions(const CStringArray& recordings, const std::vector<RecordedFrames>& film,
                           CSize size)
{
    if (!HaveSameCaption(recordings)) return false;
    int number = 0;
    bool isShifted = false; // A caption that changes its place does so at other times then.
    for (const auto& [clip, frames] : film) {
        if (CSize(clip->videoInfo.width, clip->videoInfo.height) != size) return false;
        for (const int frame : frames) {
            if (frame < 0) return false; // The player would also draw them on black.
            // The number runs on through all clips, so each frame must equal its place in the
            // film. Frames 0, 1, 2 keep this false, while a start at 5 or a second clip that
            // begins at 0 sets it.
            isShifted |= frame != number++;
        }
    }
    return !isShifted || !MovesCaption(recordings.front());
}

} // namespace

OwnFormatWriter::OwnFormatWriter(const ExportSettings& settings, const ProjectContent& content)
    : content(content), target(settings.outputPath)
{
    size = {settings.width, settings.height};
    clock = FrameClock::OfRate(settings.frameRate);
    if (!settings.noAudio && HasClips(content.sequence, TrackType::Audio))
        sound = {settings.channels, 16, settings.sampleRate};
    writer.programFolder = Places().programFolder;
    writer.tempFolder = GetFolderOfPath(settings.outputPath); // so that a full disk is the one of the target
    writer.isDraft = true;
    writer.takesFilm = ShowsFilms(content);
    if (HasExtension(settings.outputPath, ".exe"))
        filmShare = 0.9; // A self-playing file is a copy of the recording.
}

OwnFormatWriter::~OwnFormatWriter()
{
    // This also runs after a successful Finish, so Abort must accept a writer that is already
    // closed. Windows may refuse to delete an open file, so the sound file is deleted last.
    const CString soundFile = writer.audioFilePath;
    writer.Abort();
    if (!soundFile.empty()) ForceDeleteFile(soundFile);
}

void OwnFormatWriter::Open(const std::vector<RecordedFrames>& joined)
{
    const CStringArray recordings = RecordingsOf(content.sequence);
    const bool joins = !joined.empty();
    // Without joined clips, both flags stay false and the file is opened without cursor and keys,
    // as all frames then come as finished pictures.
    drawsCaptions = joins && !CanPlayerDrawCaptions(recordings, joined, size);
    marksClicks = joins && AnyMarksClicks(recordings);
    const CaptureParams params{.outputPath = target.WorkPath(),
                               .frameRate = float(double(clock.frames) / double(clock.seconds)),
                               .width = size.cx,
                               .height = size.cy,
                               .rect = CRect({}, size),
                               .cursorPresent = joins,
                               .keysPresent = joins};
    Check(recordings.empty()
              ? writer.Open(params)
              : writer.OpenLike(recordings.front(), params, joins && !drawsCaptions, marksClicks));
    // MP3 only supports some sample rates.
    if (sound.IsValid())
        Check(writer.BeginAudio(sound.sampleRate, sound.channels, Mp3Sound, 128) ||
              writer.BeginAudio(sound.sampleRate, sound.channels, PcmSound));
}

void OwnFormatWriter::AddFrame(const SharedPicture& frame)
{
    // Compares pointers and not pixels, so a picture that stays on screen costs only a repeat.
    // Keeping it in last also prevents a new picture from getting the same address.
    if (std::exchange(last, frame) == frame) return Check(writer.AddRepeat());
    const SharedImage pixels = frame->Pixels();
    Check(writer.AddFrame(pixels->Row(0), int(pixels->Stride())));
}

void OwnFormatWriter::AddSound(std::span<const int16_t> samples)
{
    // The writer wants the length in bytes: 1000 samples are 2000.
    Check(writer.WriteAudio(samples.data(), samples.size_bytes()));
}

bool OwnFormatWriter::CopyFrames(const CString& recording, std::span<const int> frames,
                                 const ProgressCallback& progress)
{
    if (!copied || copiedPath != recording) {
        copied = std::make_unique<RangeCopy>(writer);
        copied->drawsCaption = drawsCaptions;
        copied->marksClicks = marksClicks;
        copiedPath = recording;
        if (copied->Open(recording) != RecordingError::None) return false;
    }
    bool isStopped = false;
    const bool isCopied = copied->CopyFrames(frames, [&](double part) {
        // Once stopped, progress isn't asked again, even if the copying calls this once more.
        isStopped = isStopped || !progress(part);
        return !isStopped;
    });
    // Errors in writing end the export with an exception, whereas other failures only return false
    // to the caller.
    const RecordingError error = writer.lastError;
    if (error == RecordingError::WriteFailed || error == RecordingError::TooLong) target.Fail(error);
    return isCopied && !isStopped && !copied->FoundDamage();
}

void OwnFormatWriter::Finish()
{
    // Must be closed before the delivery, which appends the quizzes to the same file.
    Check(writer.Close() && writer.lastError == RecordingError::None);
    // A part of 0.5 is passed on as progress, and 1 runs beforeKeep.
    target.Deliver(content.quizItems, [this](double part) { part < 1 ? onFinishing(part) : beforeKeep(); });
}

void OwnFormatWriter::Check(bool done) const
{
    if (!done) target.Fail(writer.lastError);
}

std::unique_ptr<ExportWriter> OpenRecordingWriter(const ExportSettings& settings,
                                                  const ProjectContent& content)
{
    auto writer = std::make_unique<OwnFormatWriter>(settings, content);
    // If this throws, the pointer already owns the writer, whose destructor then cleans up.
    writer->Open();
    return writer;
}
