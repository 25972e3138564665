// Converts WAV files to MP3, and decodes MP3 with a library or a tool from a given folder.
#pragma once

#include <span>

#include "audio/audioblock.h"
#include "framework/handles.h"
#include "framework/text.h"

// The sound must be mono or stereo with 8 or 16 bits. lame_enc.dll is loaded from that folder (by default the
// program's own). Returns false and leaves no file after a failure.
[[nodiscard]] bool EncodeWavFile(const CString& wav, const CString& mp3, int bitRate = 128,
                                 const CString& lameFolder = {});

// Decodes with lame_dec.dll.
class LameDecoder
{
public:
    ~LameDecoder() { ExitDecoder(); }

    bool InitDecoder(const CString& folder);
    // Appends the samples of both channels. The data can be split into parts at any position.
    bool Decode(std::span<const uint8_t> mp3, std::vector<int16_t>& left, std::vector<int16_t>& right);
    void ExitDecoder();

private:
    Owner<HMODULE, FreeLibrary> library;
};

// Decodes with addetemp.exe from the tool folder, or with addetemp.dat if that is missing. The caller's
// windows keep working. Returns 0 or -1, and deletes its temporary files.
int DecodeMp3WithTool(std::span<const uint8_t> mp3, const CString& toolFolder, const CString& tempFolder,
                      AudioBlock& sound);
