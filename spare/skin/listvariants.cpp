#include "spare/skin/listvariants.h"

#include <algorithm>
#include <numeric>

bool SortByColumn(SkinListCtrl& list, int column, bool ascending, int first, int last)
{
    const int count = list.Count();
    if (last < 0 || last >= count) last = count - 1;
    if (column < 0 || column >= list.header.Count() || first < 0 || first >= last) return false;

    std::vector<CString> texts(count);
    for (int i = first; i <= last; ++i) texts[i] = list.CellText(i, column);
    std::vector<int> order(count);
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin() + first, order.begin() + last + 1, [&](int one, int other) {
        return ascending ? texts[one] < texts[other] : texts[other] < texts[one];
    });

    // The control can only sort rows by their data. So each row's data is replaced by its new position while
    // sorting, and restored afterwards.
    std::vector<LPARAM> data(count);
    for (int place = 0; place < count; ++place) data[place] = list.RowData(order[place]);
    for (int place = 0; place < count; ++place) list.SetRowData(order[place], place);
    const auto compare = [](LPARAM one, LPARAM other, LPARAM) -> int { return int(one - other); };
    list.Send(LVM_SORTITEMS, 0, LPARAM(static_cast<PFNLVCOMPARE>(compare)));
    for (int place = 0; place < count; ++place) list.SetRowData(place, data[place]);
    return true;
}
