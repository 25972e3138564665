/*
 * Tests the conversions between WAV and MP3: encoding a file, decoding through a library that is
 * loaded at run time, and decoding through an external program. The last two use small substitutes
 * from the test's own folder, copied to the names that the code under test looks for. Besides the
 * results, the tests check that files are released and temporary ones removed.
 */
#include "spare/audio/mp3conversions.h"

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "tests/audio/sounds.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

using Mp3Conversions = SoundTest;

TEST_F(Mp3Conversions, EncodeWavFilesWithoutTheirHeaders)
{
    const PcmFormat formats[]{{2, 16, 44100}, {1, 8, 22050}};
    for (const PcmFormat& format : formats) {
        const CString wav = Path("a.wav"), mp3 = Path("a.mp3");
        // AppendWavData would otherwise add the second format to the file of the first one.
        ForceDeleteFile(wav);
        WaveAudio::AppendWavData(wav, ClickingTone(format, 8000));
        ASSERT_TRUE(EncodeWavFile(wav, mp3, 128, MediaFolder()));
        ExpectClicks(mp3, {500, 1500, 2500, 3500, 4500, 5500, 6500, 7500});
        // An encoded WAV header would be heard as noise and lengthen the sound.
        EXPECT_NEAR(8000, DecodedLength(mp3), 1);
    }
    ForceDeleteFile(Path("a.wav"));
    // 24-bit samples are rejected, and like a missing file they must not produce any output.
    WaveAudio::AppendWavData(Path("a.wav"), ClickingTone({2, 24, 44100}, 100));
    EXPECT_FALSE(EncodeWavFile(Path("a.wav"), Path("b.mp3"), 128, MediaFolder()));
    EXPECT_FALSE(EncodeWavFile(Path("missing.wav"), Path("b.mp3"), 128, MediaFolder()));
    EXPECT_EQ(0, GetFileSizeByName(Path("b.mp3")));
}

TEST_F(Mp3Conversions, DecodeWithALibrary)
{
    LameDecoder decoder;
    std::vector<int16_t> left, right;
    const std::vector<uint8_t> piece{1, 2, 200};
    // Decoding fails before the library is loaded, and loading fails as the folder doesn't contain
    // it yet. Both calls run, because || goes on after a false.
    EXPECT_FALSE(decoder.Decode(piece, left, right) || decoder.InitDecoder(folder.path));
    EXPECT_TRUE(
        ReplaceWholeFile(Path("lame_dec.dll"), *ReadWholeFile(GetModuleFolder() + "\\lamedecoder.dll")));
    ASSERT_TRUE(decoder.InitDecoder(folder.path));
    ASSERT_TRUE(decoder.Decode(piece, left, right) && decoder.Decode(piece, left, right));
    // The substitute returns each byte on the left and its negative on the right, so exchanged
    // channels would be noticed. The second call appends to the first result, and 200 shows that
    // bytes aren't taken as negative numbers.
    EXPECT_EQ((std::vector<int16_t>{1, 2, 200, 1, 2, 200}), left);
    EXPECT_EQ((std::vector<int16_t>{-1, -2, -200, -1, -2, -200}), right);
    decoder.ExitDecoder();
    // Windows doesn't delete a loaded library, so this succeeds only if ExitDecoder has released
    // it.
    EXPECT_TRUE(ForceDeleteFile(Path("lame_dec.dll")));
}

TEST_F(Mp3Conversions, DecodeWithATool)
{
    // The space and the & would break a command line that isn't quoted properly.
    const CString tools = Path("the tools & more"), temporary = Path("temporary");
    CreateDirectoryA(tools.c_str(), nullptr);
    CreateDirectoryA(temporary.c_str(), nullptr);
    const auto write = [&](const CString& content) {
        EXPECT_TRUE(ReplaceWholeFile(tools + "\\addetemp.dat", content));
    };
    // The program is stored under a name without .exe and has to be started nevertheless.
    write(*ReadWholeFile(GetModuleFolder() + "\\mp3tool.exe"));
    WaveAudio::AppendWavData(Path("a.wav"), ClickingTone({2, 16, 44100}, 1000));
    ASSERT_TRUE(EncodeWavFile(Path("a.wav"), Path("a.mp3"), 128, MediaFolder()));
    const std::vector<uint8_t> mp3 = LoadFileToBuffer(Path("a.mp3"));

    AudioBlock sound;
    ASSERT_EQ(0, DecodeMp3WithTool(mp3, tools, temporary, sound));
    EXPECT_EQ(44100u, sound.frameCount);
    EXPECT_EQ(-1, DecodeMp3WithTool(std::vector<uint8_t>(99), tools, temporary, sound));
    // Now the tool exists but can't be started, which must be reported like data that can't be
    // decoded.
    write("no program");
    EXPECT_EQ(-1, DecodeMp3WithTool(mp3, tools, temporary, sound));
    EXPECT_TRUE(RemoveDirectoryA(temporary.c_str())); // succeeds only if the folder is empty
}
