/*
 * Copies ranges of recordings to one output, the pictures first and then the sound. Open turns the
 * times into frames, and CopyFrames notes where these landed in the output, which the sound
 * methods need to place the samples. Frames stay compressed where possible, and are drawn anew if
 * the size differs or the caption becomes part of the picture. SpliceSounds joins the MP3 sound of
 * all ranges undecoded, or else has each range decode its own. Damage that turns up on the way is
 * collected in flags and doesn't stop the copy by itself.
 */
#include "recfile/writing/rangecopy.h"

#include <cmath>

#include "common/system/parallel.h"
#include "media/damagesearch.h"
#include "recfile/recordingdocument.h"
#include "recfile/recordingreader.h"
#include "recfile/segmentsound.h"
#include "recfile/sounddamage.h"
#include "recfile/writing/mp3track.h"
#include "recfile/writing/recordingoutput.h"

constexpr double LongestSilence = 60; // at the end, in seconds

// Calculates in double, because the product of frame and sample rate soon exceeds an int. Frame 45
// at 15 frames a second and 44100 Hz is sample 132300.
static int64_t SampleAt(int frame, float frameRate, int sampleRate)
{
    return std::llround(double(frame) * sampleRate / frameRate);
}

// Returns nothing if the player draws nothing over the recording.
static CString CaptionOf(const CString& path)
{
    RecordingFile file;
    // A recording that can't be opened compares like one without a caption.
    if (file.Open(path) != RecordingError::None) return {};
    const StoredBlocks blocks = ReadBlocks(file, file.head);
    if (!HasCaption(blocks)) return {};
    const CSize size(file.head.video.width, file.head.video.height); // Its place is in pixels.
    return CString(BytesOf(size))
        .append(BytesOf(blocks.caption))
        .append(BytesOf(blocks.timeStamp)) // leaves room for the time
        .append(blocks.captionPicture);
}

bool HaveSameCaption(const CStringArray& recordings)
{
    const CString first = recordings.empty() ? "" : CaptionOf(recordings.front());
    return std::ranges::all_of(recordings, [&](const CString& path) { return CaptionOf(path) == first; });
}

bool MovesCaption(const CString& recording)
{
    RecordingReader reader;
    return reader.Open(recording) && !reader.overlays->captionParts.empty() &&
           reader.overlays->ChangesBefore(INT32_MAX) > 0;
}

static bool MarksClicks(const StoredBlocks& blocks)
{
    return blocks.player.playControls[PlayerWindowBlock::ClickReminder];
}

bool AnyMarksClicks(const CStringArray& recordings)
{
    return std::ranges::any_of(recordings, [](const CString& path) {
        RecordingFile file;
        return file.Open(path) == RecordingError::None && MarksClicks(ReadBlocks(file, file.head));
    });
}

RangeCopy::RangeCopy(RecordingWriter& writer) : writer(writer) {}
RangeCopy::~RangeCopy() = default;

RecordingError RangeCopy::Open(const CString& source, int64_t startMs, int64_t endMs)
{
    path = source;
    if (const RecordingError error = file.Open(path); error != RecordingError::None) return error;
    const VideoStreamInfo& video = file.head.video;
    const auto frameAt = [&](int64_t time) {
        return int(std::min<int64_t>(ConvertRecordingTime(time, true, video.frameRate), video.frameCount));
    };
    first = frameAt(startMs);
    // Takes at least one frame: if both times fall on frame 30, the end becomes 31. If the start
    // is behind the last frame, this puts the end above frameCount, and the check below rejects
    // the range.
    end = std::max(frameAt(endMs), first + 1);
    if (endMs <= startMs || end > video.frameCount || !decoder.emplace().Open(file, video))
        return RecordingError::NotARecording;
    blocks = ReadBlocks(file, file.head);
    return RecordingError::None;
}

bool RangeCopy::StartOutput(const CString& output)
{
    const VideoStreamInfo& video = file.head.video;
    // The output takes its size and frame rate from this range. Ranges that differ are adapted to
    // it in CopyFrames.
    RecordingHead head{.video = {.width = video.width,
                                 .height = video.height,
                                 .frameBytes = video.frameBytes,
                                 .compression = video.compression,
                                 .frameRate = video.frameRate,
                                 .cursorPresent = 1,
                                 .keysPresent = 1}};
    SetFieldText(head.header.headText, FieldText(file.head.header.headText));
    // Only the copy is emptied, because TakeCursorEffect and MarksOf still look up the effects and
    // keys in the original blocks.
    StoredBlocks kept = blocks;
    kept.quiz.clear();
    kept.keys.clear(); // These and the effects follow with their frames.
    kept.cursorEffects.clear();
    if (marksClicks) kept.player.playControls[PlayerWindowBlock::ClickReminder] = 1;
    // The caption is drawn into the pictures then, so the player must not draw it again.
    if (drawsCaption) {
        kept.caption = {};
        kept.captionPicture.clear();
    }
    return writer.Start(output, head, std::move(kept));
}

bool RangeCopy::CopyFrames(const ProgressCallback& progress)
{
    // Source frames per output frame. From 30 to 15 frames a second it is 2, and the range from 10
    // to 20 gives the frames 10, 12, 14, 16 and 18. From 10 to 20 it is 0.5, so each frame comes
    // twice, and the second one is stored as a repetition.
    const double step = double(file.head.video.frameRate) / writer.Output()->video.frameRate;
    const int64_t count = std::max<int64_t>(1, std::llround((end - first) / step));
    std::vector<int> frames;
    // The tiny addition keeps a product that should be whole, but came out slightly below, from
    // falling back to the previous frame.
    for (int64_t i = 0; i < count; ++i)
        frames.push_back(int(std::min<int64_t>(first + int64_t(double(i) * step + 1e-6), end - 1)));
    const bool isCopied = CopyFrames(frames, progress);
    // The sound needs neither of them. Packed frames can't be copied after this until Open has
    // created the decoder again.
    decoder.reset();
    drawing.reset();
    return isCopied;
}

bool RangeCopy::CopyFrames(std::span<const int> frames, const ProgressCallback& progress)
{
    const auto output = writer.Output();
    const VideoStreamInfo &from = file.head.video, &to = output->video;
    output->TakeFilm(from.compression == FilmCompression);
    const bool isDrawn =
        from.width != to.width || from.height != to.height || (drawsCaption && HasCaption(blocks));
    // Missing frames matter only if the copy reaches the end of those that are there. The list
    // must not be empty, because it has no maximum then.
    foundDamage |= file.lacksFrames && std::ranges::max(frames) + 1 >= from.frameCount;
    // This and endWritten describe the latest call only, and the sound is placed by them.
    firstWritten = output->FrameCount();
    const bool isCopied = isDrawn ? OpenDrawing() && CopyEach(frames, *output, progress)
                                  : CopyPacked(frames, *output, progress);
    endWritten = output->FrameCount();
    output->TakeFilm(writer.takesFilm);
    return isCopied;
}

bool RangeCopy::CopyPacked(std::span<const int> frames, RecordingOutput& output,
                           const ProgressCallback& progress)
{
    // Finds the stretch of the source to check, without the black frames: Black, 12, 10, 11 give
    // 10 up to 13. This and the limit in AddFrame rely on Black being smaller than real frame
    // numbers.
    const int from = std::max(
                  std::ranges::min(frames, {}, [](int frame) { return frame == Black ? INT_MAX : frame; }),
                  0),
              until = std::min(std::ranges::max(frames) + 1, int(file.head.video.frameCount));
    constexpr int few = 32; // Starting a thread and reading the index again would take longer.
    if (until - from <= few) {
        if (!CopyEach(frames, output, progress)) return false;
        FrameCheck check(decoder->records);
        for (int frame = from; frame < until; ++frame) foundDamage |= !check.IsWhole(frame);
        return true;
    }
    // Checking the frames takes longer than copying them.
    std::atomic<bool> areWhole = true;
    // The search runs beside the copying, so it reports through an atomic of its own. This is
    // merged into foundDamage when both have ended.
    const auto check = [&](std::stop_token stop) {
        areWhole = AreFramesWhole(file, file.head.video, from, until, std::move(stop));
    };
    if (!RunWithSearch([&] { return CopyEach(frames, output, progress); }, check, progress)) return false;
    foundDamage |= !areWhole;
    return true;
}

bool RangeCopy::CopyEach(std::span<const int> frames, RecordingOutput& output,
                         const ProgressCallback& progress)
{
    for (size_t i = 0; i < frames.size(); ++i) {
        if (!writer.Note(AddFrame(frames[i], output))) return false;
        if (progress && !progress(double(i + 1) / double(frames.size()))) return false;
    }
    return true;
}

bool RangeCopy::OpenDrawing()
{
    if (drawing) return true;
    drawing = std::make_unique<RecordingReader>();
    if (!drawing->Open(path)) return writer.Note(drawing->lastError);
    // With the source's caption drawn in, its overlays can stay as they are.
    if (drawsCaption) return true;
    // The cursor and keys become part of the pictures. The output has its own caption.
    auto overlays = std::make_shared<RecordingOverlays>(*drawing->overlays);
    overlays->caption = {};
    overlays->captionParts.clear();
    drawing->overlays = overlays;
    return true;
}

RecordingError RangeCopy::AddFrame(int frame, RecordingOutput& output)
{
    frame = std::min(frame, int(file.head.video.frameCount) - 1);
    // The previous frame decides how this one is stored. For 10, 10, 11, 14, the first is added by
    // AddDecoded, the second as a repetition, 11 by AddNext because its differences fit, and 14 by
    // AddDecoded again.
    const std::optional<int> previous = std::exchange(lastCopied, frame);
    if (frame == Black) return AddBlack(previous == frame, output);
    // Drawn pictures already contain the cursor and keys, so they get no marks.
    if (drawing) return previous == frame ? output.AddRepeat({}) : AddDrawn(frame, output);
    // Must come before the frame is added, because the effect starts at the output's current frame
    // count.
    TakeCursorEffect(frame, output);
    const FrameMarks marks = MarksOf(frame, output);
    if (previous == frame) return output.AddRepeat(marks);
    return previous && *previous != Black && *previous + 1 == frame ? AddNext(frame, marks, output)
                                                                    : AddDecoded(frame, marks, output);
}

RecordingError RangeCopy::AddBlack(bool isRepeated, RecordingOutput& output)
{
    if (isRepeated) return output.AddRepeat({});
    // A new vector is filled with zeros, which are black pixels.
    const std::vector<uint8_t> black(size_t(FrameStride(output.video.width)) * output.video.height);
    return output.AddPixels(black.data(), FrameStride(output.video.width), 3, {});
}

RecordingError RangeCopy::AddDrawn(int frame, RecordingOutput& output)
{
    drawing->Seek(frame, true);
    const ImagePtr picture = drawing->RenderFrame();
    foundDamage |= picture && drawing->ShowedDamagedFrame();
    return picture ? output.AddPicture(*picture) : RecordingError::NotARecording;
}

// Only a key frame can follow any other frame, so others are compressed again.
RecordingError RangeCopy::AddDecoded(int frame, const FrameMarks& marks, RecordingOutput& output)
{
    PackedFrame copy{.marks = marks};
    const auto record = decoder->records.Read(frame);
    // Either way below, the output gets a picture that doesn't depend on the one before, so
    // earlier damage ends here.
    isDamaged = false;
    // A negative key marks a record that is a key frame itself. Its bytes can be taken over
    // without compressing them again.
    if (record && record->key < 0 && decoder->records.ReadData(*record, copy.data) && !copy.data.empty())
        return output.AddPacked(true, copy);
    const uint8_t* const picture = decoder->Show(frame);
    // The decoder may return a picture that isn't the one of this frame. It is used nevertheless,
    // but noted as damage.
    foundDamage |= !decoder->Shows(frame);
    return picture ? output.AddPixels(picture, FrameStride(output.video.width), 3, marks)
                   : RecordingError::NotARecording;
}

// Takes the frame after the last one, which contains only the differences between them.
RecordingError RangeCopy::AddNext(int frame, const FrameMarks& marks, RecordingOutput& output)
{
    PackedFrame copy{.marks = marks};
    const auto record = decoder->records.Read(frame);
    // Differences after a lost frame would be applied to the wrong picture, so the damage lasts
    // until the next key frame. If 20 can't be read and 25 is a key frame, 20 to 24 repeat the
    // last picture and 25 is copied.
    isDamaged = !record || (isDamaged && record->key >= 0) || !decoder->records.ReadData(*record, copy.data);
    foundDamage |= isDamaged || !decoder->records.ReachesNext(frame);
    // A record without data means that the picture hasn't changed. Being damaged is tested first,
    // because there may be no record at all.
    const bool isRepeat = isDamaged || copy.data.empty();
    return isRepeat ? output.AddRepeat(marks) : output.AddPacked(record->key < 0, copy);
}

void RangeCopy::TakeCursorEffect(int frame, RecordingOutput& output)
{
    const VideoStreamInfo& video = file.head.video;
    const CursorEffectItem* const effect =
        video.effectsOff
            ? nullptr
            : FindTimedRecordAt(blocks.cursorEffects, ConvertRecordingTime(frame, false, video.frameRate));
    // Compares addresses within blocks.cursorEffects, so that list must not change during the
    // copy. Only a change of the effect is written.
    if (std::exchange(cursorEffect, effect) == effect) return;
    CursorEffectItem look = effect ? *effect : CursorEffectItem();
    // Where there is an effect, the player doesn't mark the clicks. This one draws nothing.
    if (marksClicks && !MarksClicks(blocks) && !ChangesCursor(look))
        look.decorationTransparency = CursorEffectItem::Transparent;
    // The time is counted anew in the output: at 15 frames a second, an effect before frame 30
    // starts at 2000 ms.
    look.startMs = ConvertRecordingTime(output.FrameCount(), false, output.video.frameRate);
    output.SetCursorEffect(std::move(look));
}

FrameMarks RangeCopy::MarksOf(int frame, RecordingOutput& output)
{
    // Runs once per range, since it needs the output. From then on, cursors[i] is the output's
    // number for the source's cursor i.
    if (!std::exchange(hasLists, true)) {
        for (const StoredCursor& cursor : blocks.cursors)
            cursors.push_back(std::max(0, output.AddCursor(cursor)));
        keys.resize(blocks.keys.size());
    }
    FrameMarks marks = decoder->records.ReadMarks(frame);
    int8_t& shape = marks.cursor.shape;
    // With cursors = {4, 7}, shape 1 becomes 7, and a shape beyond the list, such as 5, becomes
    // the first one, 4. A negative shape stays, and without any cursors the result is -1.
    if (shape >= 0) shape = int8_t(cursors.empty() ? -1 : cursors[shape < std::ssize(cursors) ? shape : 0]);
    if (marks.key < 0 || marks.key >= std::ssize(keys)) {
        marks.key = -1;
        return marks;
    }
    // The other keys may be a password whose frames were cut out.
    std::optional<int>& key = keys[marks.key];
    // Added when the first frame uses it. Later frames find its number in the output here.
    if (!key) key = output.AddKey(blocks.keys[marks.key]);
    marks.key = *key;
    return marks;
}

std::optional<SoundSegment> RangeCopy::Find(Sounds sounds) const
{
    const std::vector<SoundSegment> segments = ListSoundSegments(file, file.head);
    std::vector<AudioStreamInfo> streams;
    for (const SoundSegment& segment : segments) streams.push_back(segment.info);
    // The streams were listed in the order of the segments, so the index fits both.
    const int index = FindSound(streams, sounds == Music);
    return index < 0 ? std::nullopt : std::optional(segments[index]);
}

bool RangeCopy::CopySound(RecordingWriter& target, Sounds sounds, const ProgressCallback& progress)
{
    // Once an earlier range has started the music, one without music still has to go on, to add
    // its silence.
    if (sounds == Music && !target.Sound() && !Find(Music)) return true;
    return RunWithSearch([&] { return DecodeSound(target, sounds, progress); },
                         [&](std::stop_token stop) { SearchSound(stop); }, progress);
}

// Music is always a whole sound file.
bool RangeCopy::BeginSound(RecordingWriter& target, const AudioStreamInfo& source, Sounds sounds) const
{
    // bestSound covers all ranges if SpliceSounds has set it. So a first range in mono doesn't
    // reduce later ones in stereo.
    const int rate = std::max(source.sampleRate, bestSound.sampleRate),
              channels = std::max(source.channels, bestSound.channels);
    if (sounds == Music)
        return target.BeginAudio(rate, channels, Mp3Sound) || target.BeginAudio(44100, channels, Mp3Sound);
    const bool isPacked = source.segment > 0 || bestSound.isPacked;
    // If packing isn't wanted or can't be started, the sound begins in the default format of
    // BeginAudio.
    return (isPacked && target.BeginAudio(rate, channels, Mp3Sound)) || target.BeginAudio(rate, channels);
}

bool RangeCopy::DecodeSound(RecordingWriter& target, Sounds sounds, const ProgressCallback& progress)
{
    RecordingDocument document;
    if (!document.Open(path)) return writer.Note(RecordingError::NotARecording);
    const std::vector<AudioStreamInfo>& streams = document.Streams();
    // For all sounds, the index only tells whether there are any: without streams it is -1, like a
    // failed search.
    const int stream = sounds == AllSounds ? int(streams.size()) - 1 : FindSound(streams, sounds == Music);
    const bool hasSound = stream >= 0;
    if (!target.Sound()) {
        if (!hasSound) return true;
        const AudioStreamInfo& first = streams[sounds == AllSounds ? 0 : stream];
        if (!BeginSound(target, first, sounds)) return writer.Note(RecordingError::WriteFailed);
    }
    const auto sound = target.Sound();
    const AudioStreamInfo format = sound->Info();
    // The document converts its sound to the format of the target, which an earlier range may have
    // chosen.
    const int rate = document.outputRate = format.sampleRate;
    document.outputChannels = format.channels;

    const float frameRate = writer.Output()->video.frameRate;
    const int64_t begin = SampleAt(firstWritten, frameRate, rate);
    // The distance from a sample in the output to the same moment in the source. At 15 frames a
    // second and 44100 Hz, source frame 150 copied to output frame 30 gives 441000 - 88200 =
    // 352800.
    const int64_t shift = SampleAt(first, file.head.video.frameRate, rate) - begin;
    // Pictures can last for years, so that all the silence after the sound would fill the disk.
    double seconds = LongestSilence;
    for (const AudioStreamInfo& other : streams) seconds = std::max(seconds, other.duration + LongestSilence);
    // The limit is a time in the source, so the shift is taken off. If the sound lasts 20 seconds,
    // the limit is 80, and a range moved 8 seconds forward stops at 72 in the output. It can't
    // fall before begin, so the silence in front of the range stays complete.
    const int64_t stop =
        std::min(SampleAt(endWritten, frameRate, rate), std::max(int64_t(seconds * rate) - shift, begin));
    // Continues where the target's sound ends and not at begin, which closes a gap left by an
    // earlier range.
    for (int64_t at = sound->SampleCount(); at < stop; at = sound->SampleCount()) {
        // Adds silence if the ranges before this one have no sound.
        const int64_t count = std::min<int64_t>((at < begin ? begin : stop) - at, rate);
        const std::vector<int16_t> samples =
            !hasSound || at < begin ? std::vector<int16_t>(size_t(count) * format.channels)
            : sounds == AllSounds   ? document.MixSamplesAt(at + shift, count)
                                    : document.ReadSamples(stream, at + shift, count);
        // Checked before the samples are written, so a failed read doesn't end up in the sound.
        if (!writer.Note(document.Fault())) return false;
        if (!target.WriteAudio(samples.data(), samples.size() * 2)) return writer.Note(target.lastError);
        // Measures against the whole output, so the progress continues from one range to the next.
        if (progress && !progress(double(at + count) * frameRate / rate / writer.FrameCount())) return false;
    }
    return true;
}

double RangeCopy::OutputSeconds(int frame) const
{
    return frame / double(writer.Output()->video.frameRate);
}

bool RangeCopy::AddTo(Mp3Track& track, Sounds sounds, std::optional<AudioStreamInfo>& format)
{
    const std::optional<SoundSegment> sound = Find(sounds);
    // A range without sound is no obstacle, because the track leaves its place silent.
    if (!sound) return true;
    if (!format) format = sound->info;
    // Those of a mono recording are also stored in stereo frames, so these can be joined to others.
    format->channels = std::max(format->channels, sound->info.channels);
    // Only packed MP3 sound can be joined. Anything else makes SpliceSounds decode all ranges.
    if (sound->info.segment == 0 || sound->info.codecKind != Mp3Sound) return false;
    const bool isAdded = track.Add(file, *sound, first / double(file.head.video.frameRate),
                                   OutputSeconds(firstWritten), OutputSeconds(endWritten));
    foundDamage |= track.FoundDamage();
    return isAdded;
}

void RangeCopy::SearchSound(const std::stop_token& stop)
{
    const auto timeOf = [&](int frame) {
        return ConvertRecordingTime(frame, false, file.head.video.frameRate);
    };
    // Runs while the sound is written, so it touches only this flag, and never clears it.
    if (IsSoundDamaged(path, stop, timeOf(first), timeOf(end))) soundIsDamaged = true;
}

bool RangeCopy::SpliceSounds(const std::vector<std::unique_ptr<RangeCopy>>& ranges, RecordingWriter& target,
                             Sounds sounds, const ProgressCallback& progress)
{
    Mp3Track track;
    std::optional<AudioStreamInfo> format;
    // Stops at the first range that can't be joined. Nothing has been written to the target by
    // then, so the decoding below can start from the beginning.
    if (!std::ranges::all_of(ranges,
                             [&](const auto& range) { return range->AddTo(track, sounds, format); })) {
        // The first range with sound fixes the format for the others, so the best values are
        // collected before. A mono one at 22050 Hz and a stereo one at 44100 Hz give stereo at
        // 44100 Hz.
        decltype(bestSound) best;
        for (const auto& range : ranges) {
            // Background music has unpacked the sound of its recording, which would make a long one too
            // large.
            const std::optional<SoundSegment> own = range->Find(OwnSound), sound = range->Find(sounds);
            best.isPacked |= own && own->info.segment > 0;
            if (!sound) continue;
            best.sampleRate = std::max(best.sampleRate, int(sound->info.sampleRate));
            best.channels = std::max(best.channels, int(sound->info.channels));
        }
        return std::ranges::all_of(ranges, [&](const auto& range) {
            range->bestSound = best;
            return range->CopySound(target, sounds, progress);
        });
    }
    // No range has any such sound. This also covers an empty list, for which back() below would be
    // invalid.
    if (!format) return true;
    RecordingWriter& writer = ranges.back()->writer;
    // The writer of the last range stands for all, so they must share it. Its frame count gives
    // the length of the whole sound, not just of the last range.
    const double seconds = ranges.back()->OutputSeconds(writer.FrameCount());
    format->duration = float(seconds);
    const auto part = std::make_shared<SoundPart>(target.isDraft);
    if (!part->BeginPacked(TempFolderOr(writer.tempFolder), *format) || !target.TakeSound(part))
        return writer.Note(RecordingError::WriteFailed);
    const auto write = [&] {
        return track.Write(seconds, [&](std::string_view bytes, double done) {
            return target.WriteAudio(bytes.data(), bytes.size()) && (!progress || progress(done));
        });
    };
    const auto search = [&](std::stop_token stop) {
        // Each range counts as one row, so several recordings are searched at the same time.
        SplitRows(0, int(ranges.size()), 1, ProcessorCount(),
                  [&](int range, int) { ranges[range]->SearchSound(stop); });
    };
    return RunWithSearch(write, search, progress);
}
