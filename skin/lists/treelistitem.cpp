/*
 * Keeps an item's texts by column and compares texts with regard to the numbers in them.
 */
#include "skin/lists/treelistitem.h"

#include <algorithm>
#include <cstdlib>

#include "framework/wide.h"

CString TreeListItem::GetColumnText(int column) const
{
    return column >= 0 && column < int(texts.size()) ? texts[column] : CString();
}

void TreeListItem::SetColumnText(int column, std::string_view text)
{
    if (column < 0) return;
    // Columns that are skipped get empty texts.
    if (column >= int(texts.size())) texts.resize(column + 1);
    texts[column] = text;
}

int CompareWithNumbers(std::string_view one, std::string_view other)
{
    constexpr std::string_view Digits = "0123456789";
    const size_t oneDigit = std::min(one.find_first_of(Digits), one.size());
    const size_t otherDigit = std::min(other.find_first_of(Digits), other.size());
    // For "Clip 2" and "Clip 10", both starts are "Clip " and 2 < 10 gives -1. Different starts or
    // equal numbers leave the decision to the whole texts.
    if (one.substr(0, oneDigit) == other.substr(0, otherDigit)) {
        const unsigned long long oneNumber =
            std::strtoull(CString(one.substr(oneDigit)).c_str(), nullptr, 10);
        const unsigned long long otherNumber =
            std::strtoull(CString(other.substr(otherDigit)).c_str(), nullptr, 10);
        if (oneNumber != otherNumber) return oneNumber < otherNumber ? -1 : 1;
    }
    return lstrcmpiW(Wide(one).c_str(), Wide(other).c_str());
}
