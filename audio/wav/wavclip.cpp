/*
 * Keeps one PCM sound in memory, fills it from a WAV file, writes it back as one, and hands it to
 * the wave output as a single block.
 */
#include "audio/wav/wavclip.h"

#include "audio/wav/wavlayout.h"
#include "audio/wav/wavreader.h"
#include "framework/file.h"

int WavClip::Load(const CString& path)
{
    Close();
    WavReader reader;
    if (!reader.Open(path)) return 0;
    format = reader.Layout().format;
    data = reader.Read(0, reader.Layout().FrameCount());
    // Empty data alone would be ambiguous: a sound with 0 frames counts as loaded, but a failed
    // read doesn't.
    return !data.empty() || reader.Layout().FrameCount() == 0;
}

int WavClip::Save(const CString& path) const
{
    const WavHeader header(format, uint32_t(data.size()));
    CString content(reinterpret_cast<const char*>(&header), sizeof header);
    return format.IsValid() && ReplaceWholeFile(path, content.append(data.begin(), data.end()));
}

void WavClip::Close()
{
    Stop();
    data.clear();
}

int WavClip::Play()
{
    if (data.empty() || !IsStopped()) {
        output.Resume();
        return 1;
    }
    if (!output.OpenOutput(format)) return 0;
    AudioBlock block{format};
    block.SetInterleaved(data.data(), data.size());
    output.QueueBlock(std::move(block));
    return 1;
}
