// A section of the settings file as a list of keys and the values that they hold: the same list reads and
// writes.
#pragma once

#include <windows.h>

#include <variant>
#include <vector>

#include "framework/text.h"

struct SettingsSection
{
    // One of several keys for one value: it is set when the value is this one. The last one that is set
    // counts.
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

    // A missing key gives 0 or no text; fonts and options stay as they are.
    void Read(const CString& path) const;
    bool Write(const CString& path) const;
};
