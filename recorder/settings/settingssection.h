// A section of the settings file as a list of keys and the variables for their values. The same list is used
// for reading and writing.
#pragma once

#include <windows.h>

#include <variant>
#include <vector>

#include "framework/text.h"

struct SettingsSection
{
    // One of several keys for the same variable. It is set if the variable has this value. If several keys
    // are set, the last one is used.
    struct Option
    {
        int* chosen;
        int value;
    };
    struct Entry
    {
        CString key;
        std::variant<bool*, int*, COLORREF*, LONG*, CString*, LOGFONTW*, Option> value;
    };

    const char* name;
    std::vector<Entry> entries;

    // A missing key results in 0 or an empty text, but fonts and options stay unchanged.
    void Read(const CString& path) const;
    bool Write(const CString& path) const;
};
