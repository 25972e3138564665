// What every ready-made effect, mask, motion, look, shape and transition has.
#pragma once

#include "framework/text.h"

struct LibraryEntry
{
    CString title;     // what the user reads
    CString key;       // what the project keeps
    CString thumbnail; // path of the picture for choosers, to be read by LoadDataFileImage; may be empty
};

// The place of the entry with this key, -1 when there is none.
template<class Entry>
int IndexOfKey(const std::vector<Entry>& entries, std::string_view key)
{
    for (size_t i = 0; i < entries.size() && !key.empty(); ++i)
        if (entries[i].key == key) return int(i);
    return -1;
}

// For lists whose first entry stands for "none": null for it, as for a key that is unknown.
template<class Entry>
const Entry* ChosenEntry(const std::vector<Entry>& entries, std::string_view key)
{
    const int index = IndexOfKey(entries, key);
    return index > 0 ? &entries[index] : nullptr;
}
