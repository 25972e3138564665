// Reads and writes zero-terminated names in fields of a fixed width.
#pragma once

#include <algorithm>

#include "framework/text.h"

template<size_t size>
void StoreName(char (&field)[size], std::string_view name)
{
    name = WholeCharacters(name, size - 1);
    std::fill(std::copy(name.begin(), name.end(), field), field + size, 0);
}

template<size_t size>
CString StoredName(const char (&field)[size])
{
    return {field, std::find(field, field + size, 0)};
}
