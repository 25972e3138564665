/*
 * Changes a recording by opening it as a RecordingRewrite, altering its sound, header or blocks in
 * memory, and calling Save last. The recording's own sound is either in `samples` or the first
 * entry of `soundFiles`, with background music behind it. The music mark tells the two kinds of
 * sound files apart. The sounds made here contain callbacks that read their source only when they
 * are written, so the source must stay alive until then. Reading the window settings and exporting
 * the sound use a plain RecordingFile instead.
 */
#include "recfile/editing/recordingedit.h"

#include "audio/wav/wavreader.h"
#include "media/mediaprobes.h"
#include "recfile/recordingreader.h"
#include "recfile/segmentsound.h"
#include "recfile/writing/newblocks.h"
#include "recfile/writing/recordingrewrite.h"

namespace {

using Sound = RecordingRewrite::Sound;

// Describes any sound file like a segment of a recording.
std::optional<SoundSegment> DescribeSoundFile(const CString& path, const FileSource& file)
{
    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
    ProbeMediaInfo(path, info, audio, video);
    if (audio.empty() || file.Size() > MaxRecordingBytes) return {};
    // Whatever is neither MP3 nor WAV is described as AAC.
    const int codec = info.formatName == "mp3" ? Mp3Sound : info.formatName == "wav" ? PcmSound : AacSound;
    SoundSegment segment{
        DescribeSound(audio.front().sampleRate, std::min(int(audio.front().channels), 2), codec)};
    segment.info.duration = audio.front().duration;
    segment.info.segment = 1;
    segment.info.dataBytes = uint32_t(file.Size());
    return segment;
}

Sound Unpacked(const ByteSource& source, const SoundSegment& segment)
{
    // Each sample takes two bytes, so 10 seconds of 44100 Hz stereo give 2 * 10 * 44100 * 2 =
    // 1,764,000. The limit is applied in double, before the conversion to 32 bits.
    AudioStreamInfo info = segment.info;
    // An estimate, which is corrected after writing.
    info.dataBytes =
        uint32_t(std::min(2.0 * info.duration * info.sampleRate * info.channels, double(MaxRecordingBytes)));
    // The callback has its own copy of the segment but only a reference to the source.
    return {info, [&source, segment](PartFile& file) {
                SegmentSound sound(source, segment, segment.info.sampleRate, segment.info.channels);
                return sound.ReadAll([&](std::string_view samples) { return file.Append(samples); });
            }};
}

// Players expect the sound in front of background music to be unpacked. That would make long recordings too
// large, so their sound stays as it is, like that of merged ones.
void PlaceBeforeMusic(RecordingRewrite& recording, const ByteSource& source, const SoundSegment& own)
{
    Sound unpacked = Unpacked(source, own);
    // The old file counts in full, even the sound that is about to be replaced. Callers must have
    // put the music into `soundFiles` already, or the sum lacks it and the packed sound wouldn't
    // end up in front of it.
    int64_t bytes = recording.old.head.header.totalBytes + int64_t(unpacked.info.dataBytes);
    for (const Sound& sound : recording.soundFiles) bytes += sound.info.dataBytes;
    if (bytes < MaxRecordingBytes)
        recording.samples = std::move(unpacked);
    else
        recording.soundFiles.insert(recording.soundFiles.begin(), RecordingRewrite::Copied(source, own));
}

// Returns whether the recording's own sound is stored as the first sound file.
bool HasOwnSoundFile(const RecordingRewrite& recording)
{
    // If `samples` is set, that is the own sound. The check for an empty list must come before
    // front().
    return !recording.samples && !recording.soundFiles.empty() && !IsMusic(recording.soundFiles.front().info);
}

// Returns nothing if the file must be converted for recordings.
std::optional<Sound> SamplesOfWav(const CString& path, const FileSource& file)
{
    WavReader wav;
    if (!wav.Open(path)) return {};
    const WavLayout layout = wav.Layout();
    // Other sample sizes, more than two channels and files without a frame are left to
    // DescribeSoundFile.
    if (layout.format.bitsPerSample != 16 || layout.format.channels > 2 || layout.FrameCount() == 0)
        return {};
    AudioStreamInfo info = DescribeSound(layout.format.sampleRate, layout.format.channels, PcmSound);
    info.dataBytes = uint32_t(file.Size());
    return Sound{info, [&file, layout](PartFile& part) {
                     // The samples may lie in several runs, which become one. A failed Append
                     // doesn't end the loop, but IsGood reports it afterwards.
                     for (const WavLayout::Samples& run : layout.data)
                         part.Append(file, run.position, run.bytes);
                     return part.IsGood();
                 }};
}

} // namespace

bool ReplaceAudioSegment(const CString& path, const CString& soundFile, const ProgressCallback& progress)
{
    const FileSource file(soundFile);
    RecordingRewrite recording;
    if (!recording.Open(path)) return false;
    std::vector<Sound>& files = recording.soundFiles;
    // The last file is music if the own sound is in `samples`, if there are two or more files, or
    // if the only one is marked as music.
    const bool hasMusic =
        !files.empty() && (recording.samples || files.size() > 1 || IsMusic(files.front().info));
    // `hasMusic` counts as 0 or 1 here: of {own, music} the end moves back by one and the music
    // stays, while a single own sound is erased.
    files.erase(files.begin(), files.end() - hasMusic); // the recording's own sound
    // This also drops the old samples if the new file can't be used directly.
    recording.samples = SamplesOfWav(soundFile, file);
    if (!recording.samples) {
        const auto segment = DescribeSoundFile(soundFile, file);
        // Nothing has been saved at this point, so the recording remains as it was.
        if (!segment) return false;
        if (hasMusic)
            PlaceBeforeMusic(recording, file, *segment);
        else
            recording.soundFiles = {RecordingRewrite::Copied(file, *segment)};
    }
    return recording.Save(progress);
}

bool SetBackgroundMusic(const CString& path, const CString& soundFile, const ProgressCallback& progress)
{
    if (soundFile.empty()) return true;
    const FileSource file(soundFile);
    auto music = DescribeSoundFile(soundFile, file);
    RecordingRewrite recording;
    if (!music || !recording.Open(path)) return false;
    MarkAsMusic(music->info, true);
    // This must be found out before the next line replaces the list. Own sound in `samples` isn't
    // touched by that and needs no further step.
    const bool hasPackedSound = HasOwnSoundFile(recording);
    recording.soundFiles = {RecordingRewrite::Copied(file, *music)};
    // The packed own sound was just dropped from the list, so it is read again from the old
    // recording, where it is the first segment.
    if (hasPackedSound)
        PlaceBeforeMusic(recording, recording.old, ListSoundSegments(recording.old, recording.head).front());
    return recording.Save(progress);
}

bool RemoveBackgroundMusic(const CString& path, const ProgressCallback& progress)
{
    RecordingRewrite recording;
    if (!recording.Open(path)) return false;
    // The result counts as 0 or 1: a packed own sound at the start is skipped, and otherwise the
    // whole list is music and goes.
    recording.soundFiles.erase(recording.soundFiles.begin() + HasOwnSoundFile(recording),
                               recording.soundFiles.end());
    return recording.Save(progress);
}

bool SetRecordingHeadText(const CString& path, const CString& password, const CString& text,
                          const ProgressCallback& progress, const CString& player)
{
    RecordingRewrite recording;
    if (!recording.Open(path, password)) return false;
    SetFieldText(recording.head.header.headText, text);
    recording.player = player;
    return recording.Save(progress);
}

std::optional<PlayerWindowSettings> GetRecordingPlayerWindow(const CString& path, const CString& password)
{
    RecordingFile recording;
    if (recording.Open(path, password) != RecordingError::None) return {};
    return GetPlayerWindow(ReadBlocks(recording, recording.head));
}

bool SetRecordingPlayerWindow(const CString& path, const CString& password,
                              const PlayerWindowSettings& settings, const ProgressCallback& progress,
                              const CString& player)
{
    RecordingRewrite recording;
    if (!recording.Open(path, password)) return false;
    SetPlayerWindow(recording.blocks, settings);
    recording.player = player;
    return recording.Save(progress);
}

bool SaveRecordingSound(const CString& path, const CString& wavFile, const ProgressCallback& progress)
{
    RecordingFile recording;
    if (recording.Open(path) != RecordingError::None) return false;
    const std::vector<SoundSegment> segments = ListSoundSegments(recording, recording.head);
    // If the first segment is music, the recording has no sound of its own.
    if (segments.empty() || IsMusic(segments.front().info)) return false;
    const PcmFormat format{segments.front().info.channels, 16, segments.front().info.sampleRate};
    const Sound sound = Unpacked(recording, segments.front());
    PartFile wav(wavFile);
    // The total contains the estimated size of the samples, so it may differ from the final size.
    wav.Report(progress, sizeof(WavHeader) + sound.info.dataBytes);
    // The order matters: room for the header is reserved first, and the header is written when the
    // real number of sample bytes is known. WAV stores sizes in 32 bits, hence the limit. Commit
    // is reached only if all the other steps succeeded.
    return wav.Resize(sizeof(WavHeader)) && sound.append(wav) && wav.Size() <= UINT32_MAX &&
           wav.WriteAt(0, BytesOf(WavHeader(format, uint32_t(wav.Size() - sizeof(WavHeader))))) &&
           wav.Commit();
}
