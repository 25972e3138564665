// The options of the engine and where each of them goes.
#pragma once

#include <variant>

#include "media/engine/options/options.h"

class InputFile;

// What an option may change or look at while it is applied.
struct OptionScope
{
    EngineOptions& engine;
    const std::vector<std::unique_ptr<InputFile>>& inputs; // opened so far
    FileOptions* file;                                     // null for the options of the whole job
};

// Options that do more than store a value: optionhandlers.cpp.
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

    bool IsBoolean() const; // takes no argument and can be turned off by "-noNAME"
    bool TakesArgument() const { return form != NoArgument && !IsBoolean(); }
    bool IsForFile() const; // belongs to the next file of the command line
};

// The key may carry a colon and a stream specifier. Null when there is no such option.
const OptionEntry* FindOption(const CString& key);

void ApplyOption(OptionScope& scope, const OptionEntry& option, const CString& key, const CString& value);
// The same by name, for options that stand for another one.
void ApplyOption(OptionScope& scope, const CString& key, const CString& value);
