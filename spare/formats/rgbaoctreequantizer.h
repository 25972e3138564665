// Reduces the colours of a picture to a palette of a given size. Nothing here needs Windows.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

class RgbaOctreeQuantizer
{
public:
    // Has the layout of Windows' RGBQUAD.
    struct Color
    {
        uint8_t blue = 0, green = 0, red = 0, fourth = 0;
        bool operator==(const Color&) const = default;
    };

    // Colours that are equal in this many of the highest bits of each channel are treated as one.
    RgbaOctreeQuantizer(unsigned requestedColors, unsigned colorBits);

    // Takes a packed device-independent bitmap with 1, 4, 8 or 24 bits. Returns false and ignores any other.
    bool ProcessImage(std::span<const uint8_t> dib);
    void AddColor(Color color);

    // Returns at most the requested number of colours.
    std::vector<Color> ColorTable() const;
    // Returns how many colours the tree distinguishes. These may be more than the requested ones.
    unsigned LeafCount() const { return leafCount; }

private:
    struct Sum
    {
        uint64_t count = 0, blue = 0, green = 0, red = 0, fourth = 0;
        void Add(const Sum& other);
        Color Average() const;
    };
    struct Node
    {
        bool isLeaf = false;
        Sum sum;
        std::array<std::unique_ptr<Node>, 8> children;
    };

    void Reduce();
    static void Gather(const Node* node, std::vector<Sum>& leaves);

    unsigned requestedColors, colorBits;
    std::unique_ptr<Node> root;
    unsigned leafCount = 0;
    std::array<std::vector<Node*>, 8> reducible; // one list for each level, with the latest node last
};
