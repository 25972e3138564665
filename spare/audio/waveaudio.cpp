#include "spare/audio/waveaudio.h"

#include "audio/samples.h"
#include "audio/wav/wavlayout.h"
#include "audio/wav/wavwriter.h"
#include "common/files/fileaccess.h"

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

int MixClips(WavClip& clip, WavClip& other)
{
    if (clip.data.empty() || other.data.empty() || clip.format != other.format || !clip.IsStopped() ||
        !other.IsStopped())
        return 0;
    MixSamples(clip.data, other.data, clip.format.bitsPerSample);
    return 1;
}
