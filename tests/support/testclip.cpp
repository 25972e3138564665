/*
 * Makes pictures that show their number and a sound that clicks once a second, and reads both
 * back. TestClip::Write describes them to FFmpeg as formulas, while TestClipPicture and
 * TestClipSound compute the same pattern in memory. FrameNumber and ClickTimes recognise either,
 * and the functions that take a path decode the file first. A change of the pattern must therefore
 * be made in both sources and in the readers.
 */
#include "tests/support/testclip.h"

#include <cmath>
#include <cstring>
#include <numbers>

#include "common/files/fileaccess.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"

namespace {

// One column for each bit, so the numbers repeat after 1048575.
constexpr int columns = 20;

// Converts the file to a raw format with FFmpeg's tool.
template<class Value>
std::vector<Value> Decode(const CString& path, const CString& options)
{
    const TestFolder folder;
    const CString raw = folder.path + "\\raw";
    // A failure gives an empty result, which callers see as a file without pictures or sound.
    if (RunFFmpeg("-i \"" + path + "\" " + options + " \"" + raw + "\"") != 0) return {};
    const std::vector<uint8_t> bytes = LoadFileToBuffer(raw);
    std::vector<Value> values(bytes.size() / sizeof(Value));
    if (!values.empty()) std::memcpy(values.data(), bytes.data(), values.size() * sizeof(Value));
    return values;
}

} // namespace

bool TestClip::Write(const CString& path) const
{
    // Draws 20 x 2 pixels, one for each bit and half, and enlarges them without smoothing. In
    // picture 5, columns 0 and 2 of the upper row are white, and adding Y inverts the lower row.
    CString inputs =
        Format("-f lavfi -i \"color=s=%dx2:r=%s,format=gray,"
               "geq=lum='255*mod(floor((N+%d)/pow(2,X))+Y,2)',scale=%d:%d:flags=neighbor,setsar=1\"",
               columns, rate.c_str(), firstNumber, width, height);
    if (sampleRate)
        inputs +=
            Format(" -f lavfi -i \"aevalsrc='0.8*between(mod(t,1),0.5,0.505)*cos(2*PI*1000*t)':s=%d\" -ac %d",
                   sampleRate, channels);
    // The generated inputs have no end of their own, so -t sets the length.
    return RunFFmpeg(Format("%s -t %f %s \"%s\"", inputs.c_str(), seconds, options.c_str(), path.c_str())) ==
           0;
}

std::vector<uint32_t> TestClipPicture(int number, int width, int height)
{
    std::vector<uint32_t> pixels(size_t(width) * height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // With a width of 320, a column has 16 pixels, so x = 40 shows bit 2.
            const bool set = number >> (x * columns / width) & 1;
            pixels[size_t(y) * width + x] = set == (y < height / 2) ? 0xFFFFFFFF : 0xFF000000;
        }
    return pixels;
}

std::vector<int16_t> TestClipSound(int sampleRate, int channels, int milliseconds)
{
    // The product needs 64 bits: a minute at 48000 Hz is 2880000000, too much for an int.
    std::vector<int16_t> samples(int64_t(sampleRate) * milliseconds / 1000 * channels);
    for (size_t i = 0; i < samples.size(); ++i) {
        const double time = double(i / channels % sampleRate) / sampleRate;
        // The click lasts five periods of 1000 Hz. The cosine is at its peak at 0.5 s, so the
        // first sample is already loud and marks the exact start.
        if (time >= 0.5 && time < 0.505)
            samples[i] = int16_t(26000 * std::cos(2000 * std::numbers::pi * time));
    }
    return samples;
}

int FrameNumber(const uint32_t* pixels, int width, int height)
{
    int number = 0;
    for (int column = 0; column < columns; ++column) {
        // Looks at the green byte in the middle of a column, far from blurred edges. With a width
        // of 80, column 3 covers 12 to 15 and is read at 14.
        const auto bright = [&](int y) {
            return (pixels[size_t(y) * width + (2 * column + 1) * width / (2 * columns)] >> 8 & 255) >= 128;
        };
        // The halves of a column are opposite in every picture of the clip, even in number 0, so
        // equal halves mean another picture.
        if (bright(height / 4) == bright(height * 3 / 4)) return -1;
        number |= bright(height / 4) << column;
    }
    return number;
}

std::vector<double> ClickTimes(const std::vector<int16_t>& samples, int sampleRate, int channels)
{
    std::vector<double> clicks;
    for (size_t frame = 0; frame < samples.size() / channels; ++frame)
        if (std::abs(samples[frame * channels]) > 6000) {
            clicks.push_back(frame * 1000.0 / sampleRate);
            // Skips 50 ms, so that the other peaks of the same click aren't counted.
            frame += sampleRate / 20;
        }
    return clicks;
}

// The film isn't scaled, so the size must be its real one. Otherwise the bytes would be divided
// into wrong frames.
DecodedClip::DecodedClip(const CString& path, CSize size)
    : size(size), pixels(Decode<uint8_t>(path, "-an -fps_mode passthrough -pix_fmt gray -f rawvideo"))
{
}

CRect DecodedClip::PictureArea(int first, int end) const
{
    constexpr uint8_t bright = 128;
    // Starts inside out, so that the first bright pixel sets all four sides. If there is none, the
    // area stays empty and NumberAt returns -1 for it.
    CRect area(size.cx, size.cy, 0, 0);
    for (int frame = first; frame < std::min(end, FrameCount()); ++frame)
        for (int y = 0; y < size.cy; ++y)
            for (int x = 0; x < size.cx; ++x)
                if (pixels[(size_t(frame) * size.cy + y) * size.cx + x] >= bright) {
                    area.left = std::min<LONG>(area.left, x);
                    area.top = std::min<LONG>(area.top, y);
                    area.right = std::max<LONG>(area.right, x + 1);
                    area.bottom = std::max<LONG>(area.bottom, y + 1);
                }
    return area;
}

int DecodedClip::NumberAt(int frame, const CRect& area) const
{
    if (frame >= FrameCount() || area.IsEmpty()) return -1;
    std::vector<uint32_t> picture;
    for (int y = area.top; y < area.bottom; ++y)
        for (int x = area.left; x < area.right; ++x)
            picture.push_back(pixels[(size_t(frame) * size.cy + y) * size.cx + x] * 0x010101);
    return FrameNumber(picture.data(), area.Width(), area.Height());
}

std::vector<int> FrameNumbers(const CString& path)
{
    // Each column shrinks to 4 pixels, which averages out the noise of compression and makes any
    // film size readable.
    constexpr int width = 4 * columns, height = 8;
    const auto pixels = Decode<uint32_t>(
        path, Format("-an -fps_mode passthrough -vf scale=%d:%d:flags=area -pix_fmt bgra -f rawvideo", width,
                     height));
    std::vector<int> numbers;
    for (size_t at = 0; at + width * height <= pixels.size(); at += width * height)
        numbers.push_back(FrameNumber(&pixels[at], width, height));
    return numbers;
}

std::vector<double> ClickTimes(const CString& path)
{
    return ClickTimes(Decode<int16_t>(path, "-vn -ac 1 -ar 16000 -f s16le"), 16000, 1);
}
