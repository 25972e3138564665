/*
 * Converts between WAV and MP3 in three independent ways. Encoding reads the WAV file in pieces
 * and passes them to the MP3 writer. LameDecoder keeps a DLL loaded between calls, so InitDecoder
 * must succeed before Decode can deliver samples. DecodeMp3WithTool runs a separate program on
 * temporary files and loads the WAV file that it leaves.
 */
#include "spare/audio/mp3conversions.h"

#include "audio/mp3/mp3writer.h"
#include "audio/wav/wavfiles.h"
#include "audio/wav/wavreader.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "common/system/process.h"
#include "common/system/waiting.h"
#include "common/text/numbers.h"
#include "framework/wide.h"

bool EncodeWavFile(const CString& wav, const CString& mp3, int bitRate, const CString& lameFolder)
{
    constexpr int64_t pieceFrames = 1 << 18;
    WavReader reader;
    if (!reader.Open(wav)) return false;
    const PcmFormat& format = reader.Layout().format;
    Mp3Writer writer;
    writer.folder = lameFolder;
    writer.channels = format.channels;
    writer.bits = format.bitsPerSample;
    if (!writer.Open(mp3, bitRate, format.sampleRate)) return false;
    bool isWritten = true;
    // Reads 262144 frames at a time, which limits the memory for long recordings. An empty piece
    // before the end counts as a read error and ends the loop.
    for (int64_t frame = 0; isWritten && frame < reader.Layout().FrameCount(); frame += pieceFrames) {
        const std::vector<uint8_t> piece = reader.Read(frame, pieceFrames);
        isWritten = !piece.empty() && writer.WritePcm(piece.data(), piece.size());
    }
    // Close comes first in the condition, so that the file is closed even after a failed write and
    // can then be deleted.
    if (writer.Close() && isWritten) return true;
    ForceDeleteFile(mp3);
    return false;
}

bool LameDecoder::InitDecoder(const CString& folder)
{
    // Ends an earlier session first, so that a second call starts with a fresh decoder.
    ExitDecoder();
    library.Reset(LoadLibraryW(Wide(folder + "\\lame_dec.dll").c_str()));
    const auto init = reinterpret_cast<int (*)()>(GetProcAddress(library, "lame_decode_init"));
    if (init && init()) return true;
    // A library whose start failed is unloaded here, so that ExitDecoder doesn't call its exit
    // function.
    library.Reset();
    return false;
}

bool LameDecoder::Decode(std::span<const uint8_t> mp3, std::vector<int16_t>& left,
                         std::vector<int16_t>& right)
{
    const auto decode = reinterpret_cast<int (*)(const uint8_t*, int, int16_t*, int16_t*)>(
        library ? GetProcAddress(library, "lame_decode") : nullptr);
    if (!decode) return false;
    // LAME doesn't know the size of its buffers. They are large enough for the lowest bit rate and for the
    // samples that it still holds.
    constexpr size_t mostSamplesOfByte = 24, held = 16 * 1152;
    // For example, 417 bytes get room for 417 * 24 + 18432 = 28440 samples in each channel. The
    // factor fits 8 kbit/s at 24 kHz, where 1000 bytes hold 24000 samples.
    const size_t room = mp3.size() * mostSamplesOfByte + held;
    std::vector<int16_t> channels[]{std::vector<int16_t>(room), std::vector<int16_t>(room)};
    const int count = decode(mp3.data(), int(mp3.size()), channels[0].data(), channels[1].data());
    if (count < 0 || size_t(count) > room) return false;
    left.insert(left.end(), channels[0].begin(), channels[0].begin() + count);
    right.insert(right.end(), channels[1].begin(), channels[1].begin() + count);
    return true;
}

void LameDecoder::ExitDecoder()
{
    if (!library) return;
    // The exit function lies in the library, so it must run before the library is unloaded.
    if (const auto exit = reinterpret_cast<void (*)()>(GetProcAddress(library, "lame_decode_exit"))) exit();
    library.Reset();
}

int DecodeMp3WithTool(std::span<const uint8_t> mp3, const CString& toolFolder, const CString& tempFolder,
                      AudioBlock& sound)
{
    constexpr DWORD longest = 20000;
    const CString name = tempFolder + "\\" + NewGuidString(), source = name + ".mp3", target = name + ".wav";
    CString tool = toolFolder + "\\addetemp.exe";
    const bool isCopied = !FileExists(tool);
    bool canRun = true;
    if (isCopied) {
        const std::vector<uint8_t> program = LoadFileToBuffer(toolFolder + "\\addetemp.dat");
        // The .dat file is copied under a temporary name with .exe, and that copy is run and later
        // deleted.
        tool = name + ".exe";
        canRun = WriteFileAt(tool, program.data(), program.size());
    }
    int result = -1;
    if (canRun && WriteFileAt(source, mp3.data(), mp3.size())) {
        const CHandle process = RunCommandLine(tool, {"--decode", "-f", "--priority", "4", source, target});
        // Success depends on the WAV file being loaded, not on the exit code of the tool. After 20
        // seconds without an end, the result stays -1.
        if (WaitForHandleWithMessages(process, longest))
            result = WavFiles::LoadWavFile(target, sound) ? 0 : -1;
        else if (process) {
            TerminateProcess(process, 1);
            // Termination is asynchronous, so this waits until the process has ended and no longer
            // holds the files that are deleted below.
            WaitForSingleObject(process, longest);
        }
    }
    ForceDeleteFile(source);
    ForceDeleteFile(target);
    if (isCopied) ForceDeleteFile(tool);
    return result;
}
