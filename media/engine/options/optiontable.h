// The options of the engine, and where each of them is stored.
#pragma once

#include <variant>

#include "media/engine/options/options.h"

class InputFile;

// Everything that an option can read or change.
struct OptionScope
{
    EngineOptions& engine;
    const std::vector<std::unique_ptr<InputFile>>& inputs; // opened so far
    FileOptions* file;                                     // null for options of the whole job
};

// Handles an option that does more than store a value. See optionhandlers.cpp.
using FileHandler = void (*)(OptionScope& scope, const CString& key, const CString& value);
struct JobHandler
{
    void (*apply)(OptionScope& scope, const CString& key, const CString& value);
};

using OptionTarget =
    std::variant<bool EngineOptions::*, int EngineOptions::*, float EngineOptions::*,
                 CString EngineOptions::*, CStringArray EngineOptions::*, JobHandler, bool FileOptions::*,
                 int FileOptions::*, float FileOptions::*, int64_t FileOptions::*, CString FileOptions::*,
                 CStringArray FileOptions::*, StreamValues<bool> FileOptions::*,
                 StreamValues<int> FileOptions::*, StreamValues<int64_t> FileOptions::*,
                 StreamValues<double> FileOptions::*, StreamValues<CString> FileOptions::*, FileHandler>;

struct OptionEntry
{
    enum Form
    {
        Plain,
        Time,
        NoArgument
    };

    const char* name;
    OptionTarget target;
    Form form = Plain;

    bool IsBoolean() const; // takes no argument, and "-noNAME" turns it off
    bool TakesArgument() const { return form != NoArgument && !IsBoolean(); }
    bool IsForFile() const; // applies to the next file of the command line
};

// The key may include a colon and a stream specifier. Returns null if there is no such option.
const OptionEntry* FindOption(const CString& key);

void ApplyOption(OptionScope& scope, const OptionEntry& option, const CString& key, const CString& value);
// Applies an option by its name, for options that stand for another one.
void ApplyOption(OptionScope& scope, const CString& key, const CString& value);
