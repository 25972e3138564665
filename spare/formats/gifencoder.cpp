/*
 * Each picture is drawn on a canvas, reduced to a palette by the quantizer, mapped to palette
 * indexes and packed with LZW into one frame. Open writes the header and must succeed before
 * AddFrame; Close adds the final byte and commits the file. The running length links the frames,
 * so that their rounded delays add up.
 */
#include "spare/formats/gifencoder.h"

#include <bit>
#include <unordered_map>

#include "spare/formats/rgbaoctreequantizer.h"
#include "recfile/overlays/dibcanvas.h"

using namespace std::string_view_literals;

namespace {

using Color = RgbaOctreeQuantizer::Color;

constexpr int ColorCount = 256;

Color ColorOf(uint32_t pixel)
{
    return std::bit_cast<Color>(pixel & 0xFFFFFF);
}

uint8_t NearestIndex(Color color, const std::vector<Color>& table)
{
    const auto distance = [&](Color other) {
        const int red = color.red - other.red, green = color.green - other.green,
                  blue = color.blue - other.blue;
        return red * red + green * green + blue * blue;
    };
    // The table must not be empty. It has at most 256 entries, so the index fits into a byte.
    return uint8_t(std::ranges::min_element(table, {}, distance) - table.begin());
}

std::vector<uint8_t> IndexesOf(std::span<const uint32_t> pixels, const std::vector<Color>& table)
{
    // A search goes through the whole table, so it is done once for each distinct pixel value.
    std::unordered_map<uint32_t, uint8_t> known;
    std::vector<uint8_t> indexes;
    for (const uint32_t pixel : pixels) {
        const auto [entry, isNew] = known.try_emplace(pixel);
        if (isNew) entry->second = NearestIndex(ColorOf(pixel), table);
        indexes.push_back(entry->second);
    }
    return indexes;
}

// Writes codes of 9 to 12 bits, starting with the lowest bit.
CString PackLzw(const std::vector<uint8_t>& indexes)
{
    constexpr unsigned clearCode = ColorCount, endCode = clearCode + 1, codeCount = 4096;
    std::vector<uint16_t> longer(codeCount * ColorCount); // the code of a sequence extended by one index
    unsigned next = endCode + 1, waiting = 0, waitingBits = 0;
    CString bytes;
    const auto put = [&](unsigned code) {
        // New bits go above the waiting ones. The clear code 256 in 9 bits gives the byte 0 and
        // leaves a 1; a following code 5 then gives the byte 1 + 5 * 2 = 11.
        waiting |= code << waitingBits;
        for (waitingBits += std::bit_width(next - 1); waitingBits >= 8; waitingBits -= 8, waiting >>= 8)
            bytes += char(waiting);
    };

    put(clearCode);
    unsigned run = indexes.front();
    for (const uint8_t index : std::span(indexes).subspan(1)) {
        // 0 means that the sequence is not known yet, as new codes start at 258. The indexes 7, 7,
        // 7 become the codes 7 and 258, because the first pair is stored as 258 before the last
        // index is read.
        uint16_t& known = longer[run * ColorCount + index];
        if (known) {
            run = known;
            continue;
        }
        put(run);
        run = index;
        known = uint16_t(next++);
        // Codes have at most 12 bits, so the sequences are forgotten once 4095 is assigned. `run`
        // is a single index here and remains valid.
        if (next < codeCount) continue;
        put(clearCode);
        std::ranges::fill(longer, 0);
        next = endCode + 1;
    }
    put(run);
    ++next; // readers also add an entry for that code
    put(endCode);
    if (waitingBits > 0) bytes += char(waiting);
    return bytes;
}

CString SizeBytes(CSize size)
{
    return CString(BytesOf(uint16_t(size.cx))).append(BytesOf(uint16_t(size.cy)));
}

} // namespace

bool GifEncoder::Open(const CString& path, int width, int height)
{
    file.reset();
    if (width < 1 || height < 1 || width > 0xFFFF || height > 0xFFFF) return false;
    size = {width, height};
    lengthMs = 0;
    const auto noCommonColors = "\x70\0\0"sv, playForEver = "\x21\xFF\x0BNETSCAPE2.0\x03\x01\0\0\0"sv;
    // The suffix "sv" keeps the zero bytes, at which a plain C string would end.
    return file.emplace(path).Append(("GIF89a" + SizeBytes(size)).append(noCommonColors).append(playForEver));
}

bool GifEncoder::AddFrame(Gdiplus::Bitmap& picture, int delayMs)
{
    DibCanvas canvas(size);
    if (!file || !canvas.Take(picture)) return false;
    RgbaOctreeQuantizer quantizer(ColorCount, 8);
    for (const uint32_t pixel : canvas.Pixels()) quantizer.AddColor(ColorOf(pixel));
    std::vector<Color> table = quantizer.ColorTable();
    const CString packed = PackLzw(IndexesOf(canvas.Pixels(), table));
    // The frame declares 256 colours. Filling up after the search keeps the black filler entries
    // from being chosen.
    table.resize(ColorCount);

    // The file stores hundredths of a second. This passes the rounding error on to the next frame.
    const int64_t before = std::exchange(lengthMs, lengthMs + std::max(delayMs, 0));
    // Three frames of 33 ms get the delays 3, 4 and 3, as the rounded totals are 3, 7 and 10.
    const auto delay = uint16_t(std::min<int64_t>((lengthMs + 5) / 10 - (before + 5) / 10, 0xFFFF));
    CString frame("\x21\xF9\x04\x04"sv);
    frame.append(BytesOf(delay)).append("\0\0"sv);
    frame.append("\x2C\0\0\0\0"sv)
        .append(SizeBytes(size))
        .append("\x87"); // at 0, 0, with its own 256 colours
    for (const Color color : table) frame.append({char(color.red), char(color.green), char(color.blue)});
    frame += char(8); // bits per index
    // Image data is stored in blocks with a length byte: 600 bytes become 255, 255 and 90. The
    // empty block appended below ends them.
    for (size_t at = 0; at < packed.size(); at += 255) AppendCounted<uint8_t>(frame, packed.substr(at, 255));
    return file->Append(frame + '\0');
}

bool GifEncoder::Close()
{
    const bool written = file && file->Append(";") && file->Commit();
    file.reset();
    return written;
}
