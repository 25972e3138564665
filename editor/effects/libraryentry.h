// The common properties of all predefined effects, masks, motions, styles, shapes and transitions.
#pragma once

#include "framework/text.h"

struct LibraryEntry
{
    CString title;     // shown to the user
    CString key;       // stored in projects
    CString thumbnail; // path of the picture for LoadDataFileImage; may be empty
};

// Returns the index of the entry with this key, or -1 if there is none.
template<class Entry>
int IndexOfKey(const std::vector<Entry>& entries, std::string_view key)
{
    for (size_t i = 0; i < entries.size() && !key.empty(); ++i)
        if (entries[i].key == key) return int(i);
    return -1;
}

// For lists whose first entry means "none": returns null for that one, and for an unknown key.
template<class Entry>
const Entry* ChosenEntry(const std::vector<Entry>& entries, std::string_view key)
{
    const int index = IndexOfKey(entries, key);
    return index > 0 ? &entries[index] : nullptr;
}
