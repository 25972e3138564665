#include "formats/swfmoviewriter.h"

#include <bit>

constexpr int EndTag = 0, ShowFrameTag = 1, DoActionTag = 12;
constexpr int LongTag = 63;

SwfBits& SwfBits::Bits(int value, int count)
{
    while (count-- > 0) {
        if (freeBits == 0) {
            bytes += '\0';
            freeBits = 8;
        }
        bytes.back() |= char((value >> count & 1) << --freeBits);
    }
    return *this;
}

SwfBits& SwfBits::Byte(int value)
{
    freeBits = 0;
    bytes += char(value);
    return *this;
}

SwfBits& SwfBits::Word(int value)
{
    return Byte(value).Byte(value >> 8);
}

SwfBits& SwfBits::Rect(int right, int bottom)
{
    const int count = SignedBits(std::max(right, bottom));
    return Bits(count, 5).Bits(0, count).Bits(right, count).Bits(0, count).Bits(bottom, count);
}

int SwfBits::SignedBits(int value)
{
    return std::bit_width(unsigned(std::abs(value))) + 1;
}

bool SwfMovieWriter::Open(const CString& path, int width, int height, int frameRate)
{
    frameCount = 0;
    SwfBits header;
    header.bytes = "FWS";
    header.Byte(6)
        .Word(0)
        .Word(0)
        .Rect(width * TwipsPerPixel, height * TwipsPerPixel)
        .Byte(0)
        .Byte(frameRate);
    frameCountPosition = header.bytes.size();
    return file.emplace(path).Append(header.Word(0).bytes);
}

void SwfMovieWriter::AddTag(int code, std::string_view body)
{
    CString tag(BytesOf(uint16_t(code << 6 | std::min<size_t>(body.size(), LongTag))));
    if (body.size() >= LongTag) tag += BytesOf(uint32_t(body.size()));
    if (file) file->Append(tag.append(body));
}

bool SwfMovieWriter::HasRoomFor(size_t bytes) const
{
    return file && frameCount < MaxFrames && file->Size() + bytes < INT32_MAX;
}

bool SwfMovieWriter::ShowFrame()
{
    ++frameCount;
    AddTag(ShowFrameTag);
    return file && file->IsGood();
}

// Players start a movie again at its end unless its last frame contains this action.
void SwfMovieWriter::StopAtLastFrame()
{
    if (!file || frameCount == 0) return;
    constexpr char stop[] = {7, 0};
    const uint16_t action = DoActionTag << 6 | sizeof stop;
    file->WriteAt(file->Size() - int64_t(sizeof action), BytesOf(action)); // replaces the end of the frame
    file->Append({stop, sizeof stop});
    AddTag(ShowFrameTag);
}

bool SwfMovieWriter::Close()
{
    StopAtLastFrame();
    AddTag(EndTag);
    const bool written = file && file->WriteAt(4, BytesOf(uint32_t(file->Size()))) &&
                         file->WriteAt(frameCountPosition, BytesOf(uint16_t(frameCount))) && file->Commit();
    file.reset();
    return written;
}
