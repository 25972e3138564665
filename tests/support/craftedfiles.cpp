/*
 * Builds images and recordings byte by byte, so that they can describe far more data than they
 * take. The picture functions join headers and chunks as strings. BlankRecording puts a head
 * before an index, frames, sound and further blocks, and RecordingWithOverlappingPictures turns
 * such a file into an unfinished one by appending picture heads and rewriting the head.
 */
#include "tests/support/craftedfiles.h"

#include <windows.h>
#include <zlib.h>

#include "framework/file.h"
#include "recfile/stored/framecodec.h"
#include "recfile/stored/segments.h"
#include "recfile/stored/storedblocks.h"

namespace {

CString HighFirst(uint32_t number)
{
    return {char(number >> 24), char(number >> 16), char(number >> 8), char(number)};
}

// The content starts with the four letters of the type, which the checksum covers but the length
// doesn't: for IEND alone, the length is 0.
CString PngChunk(const CString& content)
{
    const auto* const bytes = reinterpret_cast<const Bytef*>(content.data());
    return HighFirst(uint32_t(content.size() - 4)) + content +
           HighFirst(uint32_t(crc32(0, bytes, uInt(content.size()))));
}

CString Packed(const CString& plain)
{
    uLongf size = compressBound(uLong(plain.size()));
    CString packed(size, '\0');
    compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(plain.data()),
              uLong(plain.size()), 9);
    return packed.substr(0, size);
}

} // namespace

CString BlankPng(int width, int height)
{
    // A row has a filter byte and its bits rounded up to bytes: 9 pixels take 1 + 2 = 3 bytes.
    const CString rows(size_t(1 + (width + 7) / 8) * height, '\0');
    return "\x89PNG\r\n\x1A\n" +
           PngChunk("IHDR" + HighFirst(width) + HighFirst(height) + CString("\1\0\0\0\0", 5)) +
           PngChunk("IDAT" + Packed(rows)) + PngChunk("IEND");
}

CString BmpThatClaims(int width, int height)
{
    // The pixels start after 14 bytes of file header, 40 of BITMAPINFOHEADER and 8 for two palette
    // colours.
    constexpr int start = 62;
    const BITMAPINFOHEADER header{sizeof header, width, height, 1, 8, BI_RLE8, 0, 0, 0, 2};
    CString file = "BM" + CString(BytesOf(uint32_t(1024))) + CString(4, '\0') + CString(BytesOf(start));
    file += CString(BytesOf(header)) + CString(8, '\0') + CString("\0\1", 2);
    file.resize(1024);
    return file;
}

CString BlankRecording(int width, int height, int frames, float rate, const CStringArray& keys,
                       const CString& mp3)
{
    RecordingHead head{.video = {.width = width,
                                 .height = height,
                                 .frameBytes = FrameStride(width) * height,
                                 .frameRate = rate,
                                 .cursorPresent = 1,
                                 .keysPresent = 1}};
    CString index, records;
    for (int frame = 0; frame < frames; ++frame) {
        // Offsets count from the start of the index: with 3 frames, the first is 12.
        index += BytesOf(int32_t(frames * 4 + records.size()));
        AppendFrameRecord(records, head.video, frame ? 0 : -1,
                          frame ? "" : Packed(CString(size_t(head.video.frameBytes), '\0')), {.key = 0});
    }
    SetFrameCount(head, frames);
    head.video.dataBytes = uint32_t(index.size() + records.size());
    CString sound;
    if (!mp3.empty()) {
        AudioStreamInfo info = DescribeSound(44100, 2, Mp3Sound);
        head.audio = info;
        // The first sound stays in the head with 0 bytes. The MP3 becomes a second one, with its
        // description right before its data.
        PlaceSound(head.audio, head, 0, 0);
        PlaceSound(info, head, 1, std::ssize(mp3));
        sound = CString(BytesOf(info)) + mp3;
        head.header.audioCount = 2;
        head.header.furtherAudioBytes = int32_t(sound.size());
    }
    const CString body = index + records + sound + StoreBlocks({.keys = keys});
    head.header.totalBytes = int32_t(sizeof head + body.size());
    return CString(BytesOf(head)) + body;
}

CString RecordingWithOverlappingPictures()
{
    CString file = BlankRecording(320, 240);
    RecordingHead head;
    std::memcpy(static_cast<void*>(&head), file.data(), sizeof head);
    constexpr int pictureBytes = 49 << 20;
    for (int i = 0; i < MaxOverlayPictures; ++i) {
        // Each picture names the position of the one before, so the chain runs backwards from
        // lastPicture.
        const LoosePicture picture{.before = head.header.lastPicture, .isKeys = true, .bytes = pictureBytes};
        head.header.lastPicture = int32_t(file.size());
        file += BytesOf(picture);
    }
    head.header.totalBytes = 0;
    file.replace(0, sizeof head, BytesOf(head));
    // Comes last, so that these 49 MB follow every picture head and all can claim them.
    file.resize(file.size() + pictureBytes);
    return file;
}

bool WriteSparseFile(const CString& path, int64_t bytes)
{
    const CHandle file = OpenFileHandle(path, GENERIC_WRITE, 0, CREATE_ALWAYS);
    return file && SetFilePointerEx(file, {.QuadPart = bytes}, nullptr, FILE_BEGIN) && SetEndOfFile(file);
}
