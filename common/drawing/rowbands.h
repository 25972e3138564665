// Notes which rows of a picture have changed. It divides the picture into at most 64 bands of the same even
// height. Nothing here needs Windows.
#pragma once

#include <algorithm>
#include <cstdint>

class RowBands
{
public:
    explicit RowBands(int height, bool all = false)
        : height(height), bandRows((height + 127) / 128 * 2), bits(all ? ~uint64_t(0) : 0)
    {
    }

    int BandOf(int row) const { return row / bandRows; }
    int RowsOfBand() const { return bandRows; }
    void AddBand(int band) { bits |= uint64_t(1) << band; }
    // Rows outside the picture count nothing.
    void AddRows(int top, int bottom)
    {
        top = std::clamp(top, 0, height);
        bottom = std::clamp(bottom, 0, height);
        if (top < bottom)
            for (int band = BandOf(top); band <= BandOf(bottom - 1); ++band) AddBand(band);
    }
    // Both must belong to pictures of the same height.
    RowBands& operator|=(const RowBands& other)
    {
        bits |= other.bits;
        return *this;
    }
    bool IsEmpty() const { return bits == 0; }

    // Calls `use` with the first row and the end of each group of neighbouring bands that have changed, or of
    // those that haven't.
    template<class Use>
    void ForEach(bool changed, const Use& use) const
    {
        const auto isWanted = [&](int top) { return bool(bits >> BandOf(top) & 1) == changed; };
        for (int top = 0; top < height; top += bandRows) {
            if (!isWanted(top)) continue;
            int end = top + bandRows;
            while (end < height && isWanted(end)) end += bandRows;
            use(top, std::min(end, height));
            top = end;
        }
    }

private:
    int height, bandRows;
    uint64_t bits;
};
