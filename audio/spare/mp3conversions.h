// WAV files to MP3, and MP3 back to samples by a library or a tool that lies in a folder.
#pragma once

#include <span>

#include "audio/audioblock.h"
#include "framework/handles.h"
#include "framework/text.h"

// Mono or stereo, of 8 or 16 bits. lame_enc.dll lies in that folder; without one, beside the program. False,
// and no file, after a failure.
bool EncodeWavFile(const CString& wav, const CString& mp3, int bitRate = 128, const CString& lameFolder = {});

// Decodes with lame_dec.dll.
class LameDecoder
{
public:
    ~LameDecoder() { ExitDecoder(); }

    bool InitDecoder(const CString& folder);
    // Adds the samples of both channels. The pieces follow one another, and may end anywhere.
    bool Decode(std::span<const uint8_t> mp3, std::vector<int16_t>& left, std::vector<int16_t>& right);
    void ExitDecoder();

private:
    Owner<HMODULE, FreeLibrary> library;
};

// Decodes with addetemp.exe of the tool folder, or addetemp.dat when that is missing. Windows stay alive
// meanwhile. Returns 0 or -1, and leaves no file in the folders.
int DecodeMp3WithTool(std::span<const uint8_t> mp3, const CString& toolFolder, const CString& tempFolder,
                      AudioBlock& sound);
