/*
 * Joins ranges by copying each one's frames into `writer` and its background music into the second
 * writer, `music`. Begin comes first, then Add for each range in the order of the output, then
 * Finish. Sound is either copied at once in Add or, with `splicesMp3`, left until Finish, for
 * which the ranges stay open in `waiting`. A failure in Add or in splicing leads to Abort, after
 * which only Begin makes the joiner usable again.
 */
#include "recfile/editing/recordingjoiner.h"

#include <cmath>

#include "common/files/fileaccess.h"
#include "recfile/writing/partfile.h"
#include "recfile/writing/rangecopy.h"

RecordingJoiner::RecordingJoiner()
{
    writer.isDraft = music.isDraft = true;
}

RecordingJoiner::~RecordingJoiner()
{
    Abort();
}

void RecordingJoiner::Begin(const CString& path, const CStringArray& sources)
{
    // Abort sets `failed`, so the flags must be reset after it.
    Abort();
    output = path;
    failed = sourceWasDamaged = false;
    drawsCaptions = !HaveSameCaption(sources);
    marksClicks = AnyMarksClicks(sources);
}

bool RecordingJoiner::Add(const CString& source, int64_t startMs, int64_t endMs)
{
    RangeCopy& range = *waiting.emplace_back(std::make_unique<RangeCopy>(writer));
    range.drawsCaption = drawsCaptions;
    range.marksClicks = marksClicks;
    // The chain stops at the first failure. Only the first range starts the output, because the
    // writer is open for the later ones.
    failed = failed || range.Open(source, startMs, endMs) != RecordingError::None ||
             !(writer.IsOpen() || range.StartOutput(output)) || !range.CopyFrames(progress) ||
             !(splicesMp3 ||
               (range.CopySound(writer, RangeCopy::OwnSound) && range.CopySound(music, RangeCopy::Music)));
    // Asked before the range may be destroyed, and also after a failure, so that callers can still
    // learn of the damage.
    sourceWasDamaged |= range.FoundDamage();
    if (!splicesMp3) waiting.clear();
    if (failed) Abort();
    return !failed;
}

bool RecordingJoiner::Finish(const ProgressCallback& soundProgress)
{
    if (!writer.IsOpen()) return false;
    if (!RangeCopy::SpliceSounds(waiting, writer, RangeCopy::OwnSound, soundProgress) ||
        !RangeCopy::SpliceSounds(waiting, music, RangeCopy::Music, soundProgress)) {
        Abort();
        return false;
    }
    // Splicing has read more of the sources since Add asked, so the question is repeated.
    for (const auto& range : waiting) sourceWasDamaged |= range->FoundDamage();
    waiting.clear(); // closes the sources, because the output may be one of them
    // Kept from before Close, so that the file can be deleted if Close fails.
    const CString sound = writer.audioFilePath;
    writer.SetMusic(music);
    const bool isDone = writer.Close();
    music.Abort();
    if (isDone) return true;
    // The sources still exist, so an incomplete copy is useless and must not be recovered.
    ForceDeleteFile(PartFile::NameFor(output));
    if (!sound.empty()) ForceDeleteFile(sound);
    return false;
}

void RecordingJoiner::Abort()
{
    waiting.clear();
    writer.Abort();
    music.Abort();
    failed = true;
}

bool CopyRecordingRangeByPath(const CString& output, const CString& source, int64_t startMs, int64_t endMs,
                              const ProgressCallback& progress, bool* sourceWasDamaged)
{
    // Frames take the first 80% of the progress and sound the rest: half of the frames reports
    // 0.4, half of the sound 0.9.
    constexpr double framesShare = 0.8;
    const auto report = [&](double done) { return !progress || progress(done); };
    RecordingJoiner joiner;
    joiner.splicesMp3 = true;
    joiner.progress = [&](double part) { return report(part * framesShare); };
    joiner.Begin(output);
    const bool isDone = joiner.Add(source, startMs, endMs) &&
                        joiner.Finish([&](double part) { return report(std::lerp(framesShare, 1.0, part)); });
    if (sourceWasDamaged) *sourceWasDamaged = joiner.SourceWasDamaged();
    return isDone;
}
