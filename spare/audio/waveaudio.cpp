#include "spare/audio/waveaudio.h"

#include "audio/samples.h"
#include "audio/wav/wavlayout.h"
#include "audio/wav/wavreader.h"
#include "audio/wav/wavwriter.h"
#include "common/files/fileaccess.h"
#include "framework/filedraft.h"
#include "spare/common/fileaccess.h"

int WaveAudio::SaveWavFile(const CString& path, const AudioBlock& block)
{
    const uint32_t bytes = uint32_t(block.ByteCount());
    const struct
    {
        WavHeader header;
        uint32_t length;
    } head{{block, bytes}, bytes};
    static_assert(sizeof head == 48);
    return block.IsValid() && WriteFileAt(path, &head, sizeof head);
}

int WaveAudio::AppendWavData(const CString& path, const AudioBlock& block)
{
    WavWriter writer;
    return writer.Continue(path, block) &&
           writer.Write(block.Interleaved(0, block.frameCount).data(), block.ByteCount());
}

int WaveAudio::ExtractWavData(const CString& source, const CString& target, AudioBlock& block)
{
    WavReader reader;
    if (!reader.Open(source) || reader.Layout().isCutOff) return 0;
    const int64_t count = reader.Layout().FrameCount(), step = reader.Layout().format.sampleRate;
    FileDraft draft(target);
    {
        CHandle file;
        int64_t position = 0;
        for (int64_t first = 0; first < count; first += step) {
            const std::vector<uint8_t> samples = reader.Read(first, std::min(step, count - first));
            if (samples.empty() ||
                !WriteFileChunk(file, draft.Path(), samples.data(), samples.size(), position))
                return 0;
        }
        if (count == 0 && !CreateEmptyFile(draft.Path())) return 0;
    }
    static_cast<PcmFormat&>(block) = reader.Layout().format;
    block.frameCount = uint32_t(count);
    return draft.Keep();
}

int MixClips(WavClip& clip, WavClip& other)
{
    if (clip.data.empty() || other.data.empty() || clip.format != other.format || !clip.IsStopped() ||
        !other.IsStopped())
        return 0;
    MixSamples(clip.data, other.data, clip.format.bitsPerSample);
    return 1;
}
