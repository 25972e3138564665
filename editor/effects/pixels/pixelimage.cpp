/*
 * Implements images whose pixels are either owned or borrowed. An owning image takes its block
 * from a shared pool of spare blocks, and its deleter gives the block back there, so frames of the
 * same size reuse memory. Borrowed images and parts leave the deleter without a pointer, so they
 * release nothing. Operations on whole images mostly go through ForEachRow, which does nothing for
 * an empty image.
 */
#include "editor/effects/pixels/pixelimage.h"

#include <mutex>
#include <new>
#include <utility>
#include <vector>

#include "editor/effects/pixels/parallel.h"
#include "editor/effects/pixels/sparememory.h"

thread_local bool NeedsAllImages::isActive = false;

namespace {

// At four bytes per pixel, this is 512 MB.
constexpr int64_t mostPixels = 1 << 27;

// Allocating memory for a frame takes longer than most effects. So the last blocks are kept for the next
// frames, several of which are drawn at the same time.
class SpareBlocks
{
public:
    Pixel* Take(size_t count)
    {
        const std::lock_guard lock(mutex);
        // Only an exact count fits, but the shape doesn't matter: 1920 by 1080 can reuse a block
        // of 1080 by 1920.
        const auto found = std::ranges::find(blocks, count, &Block::count);
        if (found == blocks.end()) return new (std::nothrow) Pixel[count];
        // Gives up ownership first, as erasing the entry would otherwise free the memory.
        Pixel* memory = found->memory.release();
        blocks.erase(found);
        kept -= count;
        return memory;
    }

    void Keep(Pixel* memory, size_t count)
    {
        // Owns the memory from here on, so that the early return for small or huge blocks frees
        // it.
        Block block{std::unique_ptr<Pixel[]>(memory), count};
        if (count < 1 << 16 || count > 1 << 24) return;
        const std::lock_guard lock(mutex);
        kept += count;
        blocks.push_back(std::move(block));
        LimitTo(mostKept);
    }

    // The caller must hold the mutex. Drops the oldest blocks first, which are at the front. As
    // `kept` is the sum of all counts, it reaches 0 at the last block and the index stays in
    // range.
    void LimitTo(size_t most)
    {
        size_t dropped = 0;
        for (; kept > most; ++dropped) kept -= blocks[dropped].count;
        blocks.erase(blocks.begin(), blocks.begin() + dropped);
    }
    void DropMost()
    {
        const std::lock_guard lock(mutex);
        LimitTo(keptWhenIdle);
    }

private:
    struct Block
    {
        std::unique_ptr<Pixel[]> memory;
        size_t count;
    };
    static constexpr size_t mostKept = 1 << 26, keptWhenIdle = 1 << 24; // in pixels
    std::mutex mutex;
    std::vector<Block> blocks;
    size_t kept = 0;
};

SpareBlocks& Spares()
{
    static SpareBlocks& spares = *new SpareBlocks; // never destroyed, because static images may still use it
    return spares;
}

} // namespace

void PixelImage::Release::operator()(Pixel* memory) const
{
    Spares().Keep(memory, count);
}

void DropSpareImageMemory()
{
    Spares().DropMost();
}

PixelImage::PixelImage(int width, int height, bool hasAlpha)
{
    if (width <= 0 || height <= 0 || int64_t(width) * height > mostPixels) return;
    const size_t count = size_t(width) * height;
    Pixel* pixels = Spares().Take(count);
    // Without this exception, a null pointer goes to the other constructor and the image stays
    // empty.
    if (!pixels && NeedsAllImages::IsActive()) throw std::bad_alloc();
    *this = PixelImage(pixels, width, height, width * sizeof(Pixel), hasAlpha);
    // Must follow the assignment, which replaces `memory` with the null pointer of the temporary
    // image.
    memory = {pixels, {count}};
}

PixelImage::PixelImage(void* topRow, int width, int height, ptrdiff_t stride, bool hasAlpha)
{
    if (!topRow || width <= 0 || height <= 0) return;
    first = static_cast<Pixel*>(topRow);
    this->width = width;
    this->height = height;
    // The signed division keeps the stride of bottom-up rows negative: -4096 bytes become -1024
    // pixels.
    step = stride / ptrdiff_t(sizeof(Pixel));
    this->hasAlpha = hasAlpha;
}

PixelImage PixelImage::Filled(int width, int height, Pixel color)
{
    PixelImage image(width, height, Alpha(color) < 255);
    image.Clear(color);
    return image;
}

PixelImage& PixelImage::operator=(PixelImage&& other) noexcept
{
    memory = std::move(other.memory);
    first = std::exchange(other.first, nullptr);
    width = std::exchange(other.width, 0);
    height = std::exchange(other.height, 0);
    step = other.step;
    hasAlpha = other.hasAlpha;
    return *this;
}

// The part owns nothing, so it must not outlive the pixels. It keeps the stride of the whole
// image, and is empty if the rectangle lies outside.
PixelImage PixelImage::Part(const PixelRect& rect)
{
    const PixelRect inside = rect.Common(Bounds());
    if (inside.IsEmpty()) return {};
    return {Row(inside.top) + inside.left, inside.Width(), inside.Height(), Stride(), hasAlpha};
}

PixelImage PixelImage::Copy(bool withAlpha) const
{
    PixelImage copy(width, height, withAlpha);
    // Fourth bytes are kept only if they hold alpha and the copy wants it. Otherwise they become
    // 255.
    const Pixel solid = hasAlpha && withAlpha ? 0 : opaqueBlack;
    ForEachRow(copy.Bounds(), [&](int y) {
        std::transform(Row(y), Row(y) + width, copy.Row(y), [solid](Pixel pixel) { return pixel | solid; });
    });
    return copy;
}

void PixelImage::Clear(Pixel color)
{
    for (int y = 0; y < height; ++y) std::fill_n(Row(y), width, color);
}

void PixelImage::Fill(const PixelRect& rect, Pixel color)
{
    PixelImage part = Part(rect);
    if (Alpha(color) == 255) return part.Clear(color);
    ForEachRow(part.Bounds(), [&](int y) {
        std::for_each_n(part.Row(y), part.width, [&part, color](Pixel& pixel) { part.Cover(pixel, color); });
    });
}

void PixelImage::Flip(bool leftToRight, bool topToBottom)
{
    if (leftToRight) ForEachRow(Bounds(), [&](int y) { std::reverse(Row(y), Row(y) + width); });
    if (!topToBottom) return;
    // Stops at half the height, or the rows would be swapped back. Of 5 rows, 0 and 4 trade
    // places, then 1 and 3, and row 2 stays.
    ForEachRow({0, 0, width, height / 2},
               [&](int y) { std::swap_ranges(Row(y), Row(y) + width, Row(height - 1 - y)); });
}

PixelImage PixelImage::TurnedClockwise() const
{
    PixelImage turned(height, width, hasAlpha);
    ForEachRow(turned.Bounds(), [&](int y) {
        Pixel* row = turned.Row(y);
        // The left column, read upwards, becomes the top row. In an image 3 wide and 2 high, the
        // pixel at (0, 1) moves to (0, 0).
        for (int x = 0; x < turned.width; ++x) row[x] = At(y, height - 1 - x);
    });
    return turned;
}
