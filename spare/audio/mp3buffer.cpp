/*
 * Passes the MP3 data through a temporary file with a new GUID as its name, because the reader
 * takes a path. Failure at any step leaves the samples empty, which gives -1.
 */
#include "spare/audio/mp3buffer.h"

#include "common/files/fileaccess.h"
#include "common/text/numbers.h"
#include "media/mediareader.h"

int DecodeMp3Buffer(std::span<const uint8_t> mp3, const CString& tempFolder, int sampleRate, int channels,
                    int64_t microseconds, std::vector<int16_t>& samples, int64_t& deliveredMilliseconds)
{
    samples.clear();
    deliveredMilliseconds = 0;
    const CString path = tempFolder + "\\" + NewGuidString() + ".mp3";
    MediaReader reader;
    if (WriteFileAt(path, mp3.data(), mp3.size()) && reader.ExtractAudioToTempWav(path, sampleRate, channels))
        reader.ReadAudio(0, microseconds, samples, deliveredMilliseconds);
    // Closes the reader before the deletion, since an open file can block it.
    reader.Close();
    ForceDeleteFile(path);
    return samples.empty() ? -1 : 0;
}
