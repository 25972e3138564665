#include "recfile/segmentsound.h"

#include "audio/mp3/systemmp3sound.h"
#include "audio/wav/wavlayout.h"
#include "common/files/fileaccess.h"
#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/wide.h"
#include "media/mediareader.h"

CString TempFolderOr(const CString& folder)
{
    if (!folder.empty()) return folder;
    wchar_t path[MAX_PATH + 1];
    const DWORD length = GetTempPathW(MAX_PATH + 1, path);
    return length > 0 && length <= MAX_PATH ? Narrow({path, length - 1}) : ".";
}

SegmentSound::SegmentSound(const ByteSource& source, const SoundSegment& segment, int rate, int channels,
                           const CString& tempFolder)
    : source(source), segment(segment), rate(rate), channels(channels)
{
    const AudioStreamInfo& info = segment.info;
    if (info.segment > 0 || info.sampleRate != rate || info.channels != channels) OpenCopy(tempFolder);
}

SegmentSound::~SegmentSound()
{
    reader = nullptr;
    plainMp3 = nullptr;
    if (!copy.empty()) ForceDeleteFile(copy);
}

void SegmentSound::OpenCopy(const CString& tempFolder)
{
    const AudioStreamInfo& info = segment.info;
    copy = DraftPath(TempFolderOr(tempFolder) + (info.codecKind == Mp3Sound ? "\\sound.mp3" : "\\sound.wav"));
    CHandle file = OpenFileHandle(copy, GENERIC_WRITE, 0, CREATE_ALWAYS);
    bool hasRoom = true;
    const auto write = [&](std::string_view bytes) {
        return hasRoom = WriteBytes(file, bytes.data(), bytes.size()) == bytes.size();
    };
    const WavHeader header({info.channels, 16, info.sampleRate}, info.dataBytes);
    const bool isCopied = (info.segment > 0 || write(BytesOf(header))) &&
                          source.ReadPieces(segment.position, info.dataBytes, write);
    file.Reset();
    // An incomplete copy would look like a shorter sound.
    if (!isCopied) fault = hasRoom ? RecordingError::NotARecording : RecordingError::WriteFailed;
    if (!isCopied) return;
    // Self-playing files have no FFmpeg libraries.
    if (info.codecKind == Mp3Sound && InitFFmpegLibraries() != 0) {
        plainMp3 = std::make_unique<SystemMp3Sound>(copy, rate, channels);
        return;
    }
    reader = std::make_unique<MediaReader>();
    if (!reader->ExtractAudioToTempWav(copy, rate, channels)) fault = RecordingError::NotARecording;
}

std::vector<int16_t> SegmentSound::Read(int64_t first, int64_t count)
{
    if (fault != RecordingError::None) return {};
    if (plainMp3 || reader) {
        const std::vector<int16_t> samples = plainMp3 ? plainMp3->Read(first, count) : Decode(first, count);
        // If nothing can be decoded, that is an error and not silence.
        if (samples.empty() && first == 0 && count > 0) fault = RecordingError::NotARecording;
        return samples;
    }
    const int frameBytes = 2 * channels;
    count = std::clamp<int64_t>(segment.info.dataBytes / frameBytes - first, 0, count);
    std::vector<int16_t> samples(size_t(count) * channels);
    if (count == 0 || source.Read(segment.position + first * frameBytes, samples.data(), count * frameBytes))
        return samples;
    fault = RecordingError::NotARecording;
    return {};
}

std::vector<int16_t> SegmentSound::Decode(int64_t first, int64_t count)
{
    if (first != next) {
        ahead.clear();
        reader->SeekTo(double(first) * 1000 / rate);
    }
    next = first + count;
    const size_t wanted = size_t(count) * channels;
    for (std::vector<int16_t> piece; ahead.size() < wanted;
         ahead.insert(ahead.end(), piece.begin(), piece.end())) {
        int64_t delivered = 0;
        piece.clear();
        const int result = reader->ReadAudio(-1, 100'000, piece, delivered);
        if (result < 0 && result != AVERROR_EOF) fault = RecordingError::NotARecording;
        if (piece.empty()) break;
    }
    const auto end = ahead.begin() + std::min(wanted, ahead.size());
    std::vector<int16_t> samples(ahead.begin(), end);
    ahead.erase(ahead.begin(), end);
    return samples;
}

bool SegmentSound::ReadAll(const std::function<bool(std::string_view)>& take)
{
    for (int64_t first = 0;; first += rate) {
        const std::vector<int16_t> samples = Read(first, rate);
        if (samples.empty()) return first > 0 && fault == RecordingError::None;
        if (!take({reinterpret_cast<const char*>(samples.data()), samples.size() * 2})) return false;
    }
}
