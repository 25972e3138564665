/*
 * Colours go into a tree that branches by one bit each of red, green and blue per level, from the
 * highest bit down, and its leaves sum up their colours. When there are too many leaves, AddColor
 * has Reduce merge some of the deepest, so the tree stays small while pixels arrive. ColorTable
 * averages the leaves at the end. ProcessImage feeds a bitmap to AddColor, which can also be
 * called directly.
 */
#include "spare/formats/rgbaoctreequantizer.h"

#include "recfile/stored/bytesource.h"

namespace {

// Has the layout of Windows' BITMAPINFOHEADER.
struct DibHeader
{
    uint32_t size;
    int32_t width, height;
    uint16_t planes, bits;
    uint32_t unused[4];
    uint32_t colorsUsed, colorsImportant;
};
static_assert(sizeof(DibHeader) == 40);

constexpr unsigned FewestLeaves = 16;

} // namespace

void RgbaOctreeQuantizer::Sum::Add(const Sum& other)
{
    count += other.count;
    blue += other.blue;
    green += other.green;
    red += other.red;
    fourth += other.fourth;
}

RgbaOctreeQuantizer::Color RgbaOctreeQuantizer::Sum::Average() const
{
    // Rounds halves up without floating point: a sum of 5 over 2 colours gives 12 / 4 = 3. The
    // count must not be 0.
    const auto rounded = [&](uint64_t sum) { return uint8_t((2 * sum + count) / (2 * count)); };
    return {rounded(blue), rounded(green), rounded(red), rounded(fourth)};
}

RgbaOctreeQuantizer::RgbaOctreeQuantizer(unsigned requestedColors, unsigned colorBits)
    : requestedColors(requestedColors), colorBits(std::min(colorBits, 8u))
{
}

bool RgbaOctreeQuantizer::ProcessImage(std::span<const uint8_t> dib)
{
    const MemorySource source({reinterpret_cast<const char*>(dib.data()), dib.size()});
    const auto header = ByteReader(source).Get<DibHeader>();
    const int bits = header.bits;
    if ((bits != 1 && bits != 4 && bits != 8 && bits != 24) || header.width <= 0) return false;
    // If the number of colours is 0, the palette has its full size.
    const int64_t colors = header.colorsUsed || bits == 24 ? header.colorsUsed : 1 << bits;
    // Rows are padded to a multiple of 4 bytes: 3 pixels of 24 bits are 72 bits, so the stride is
    // 12.
    const int64_t start = header.size + colors * 4, stride = (int64_t(bits) * header.width + 31) / 32 * 4;
    const int64_t rows = std::abs(int64_t(header.height));
    // The loop below reads rows without further checks. Dividing here avoids the overflow that
    // rows * stride could cause.
    if (start > source.Size() || rows > (source.Size() - start) / stride) return false;

    for (int64_t y = 0; y < rows; ++y) {
        const uint8_t* const row = dib.data() + start + y * stride;
        for (int64_t x = 0; x < header.width; ++x) {
            const uint8_t* const pixel = row + x * bits / 8;
            if (bits == 24) {
                AddColor({pixel[0], pixel[1], pixel[2]});
            } else {
                // The leftmost pixel is in the highest bits: with 4 bits, pixel 0 is shifted by 4
                // and pixel 1 by 0. An index beyond the palette counts as black.
                const int index = *pixel >> (8 - bits - x * bits % 8) & ((1 << bits) - 1);
                AddColor(index < colors ? ByteReader(source, header.size + 4ll * index).Get<Color>()
                                        : Color());
            }
        }
    }
    return true;
}

void RgbaOctreeQuantizer::AddColor(Color color)
{
    std::unique_ptr<Node>* place = &root;
    for (unsigned level = 0;; ++level) {
        if (!*place) {
            *place = std::make_unique<Node>(level == colorBits);
            if (level == colorBits)
                ++leafCount;
            else
                reducible[level].push_back(place->get());
        }
        if ((*place)->isLeaf) break;
        const auto bit = [&](uint8_t channel) { return channel >> (7 - level) & 1; };
        // Red 255, green 0 and blue 128 lead to child 5 of the root, and then to child 4.
        place = &(*place)->children[4 * bit(color.red) + 2 * bit(color.green) + bit(color.blue)];
    }
    (*place)->sum.Add({1, color.blue, color.green, color.red, color.fourth});
    while (leafCount > std::max(requestedColors, FewestLeaves)) Reduce();
}

// Merges the children of the newest of the deepest inner nodes.
void RgbaOctreeQuantizer::Reduce()
{
    unsigned level = colorBits - 1;
    while (reducible[level].empty()) --level;
    // No deeper level has inner nodes, so the children are leaves. The lists contain inner nodes
    // only, so deleting the children leaves no dangling pointer in them.
    Node& node = *reducible[level].back();
    reducible[level].pop_back();
    for (std::unique_ptr<Node>& child : node.children) {
        if (!child) continue;
        node.sum.Add(child->sum);
        child = nullptr;
        --leafCount;
    }
    node.isLeaf = true;
    // Merging three children lowers the count by two, but a single child leaves it unchanged. That
    // is why AddColor calls this in a loop.
    ++leafCount;
}

void RgbaOctreeQuantizer::Gather(const Node* node, std::vector<Sum>& leaves)
{
    if (!node) return;
    if (node->isLeaf) leaves.push_back(node->sum);
    for (const auto& child : node->children) Gather(child.get(), leaves);
}

std::vector<RgbaOctreeQuantizer::Color> RgbaOctreeQuantizer::ColorTable() const
{
    std::vector<Sum> leaves;
    Gather(root.get(), leaves);
    // The tree always keeps at least 16 leaves. For fewer colours, neighbouring leaves are combined.
    std::vector<Color> table(std::min<size_t>(leaves.size(), requestedColors));
    for (size_t entry = 0; entry < table.size(); ++entry) {
        Sum sum;
        // 10 leaves for 4 entries are split at 2, 5 and 7. There are at least as many leaves as
        // entries, so no group is empty.
        const size_t end = (entry + 1) * leaves.size() / table.size();
        for (size_t leaf = entry * leaves.size() / table.size(); leaf < end; ++leaf) sum.Add(leaves[leaf]);
        table[entry] = sum.Average();
    }
    return table;
}
