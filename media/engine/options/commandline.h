// Splits a command line into the options of the job, and the name and options of each file. The name of an
// input follows "-i", and that of an output stands alone.
#pragma once

#include "media/engine/options/optiontable.h"

struct ParsedOption
{
    const OptionEntry* entry;
    CString key; // as written, without the dash
    CString value;
};

struct FileGroup
{
    CString name;
    std::vector<ParsedOption> options;
    // Options that aren't in the table are for the libraries, grouped by the part that understands them.
    Dictionary codecOptions, formatOptions, scalerOptions;
};

struct CommandLine
{
    std::vector<ParsedOption> options;
    std::vector<FileGroup> inputs, outputs;
};

// The arguments start without a program name.
CommandLine SplitCommandLine(const CStringArray& arguments);

void ApplyOptions(OptionScope& scope, const std::vector<ParsedOption>& options);

// Adds an option to the group that understands it. Returns false if none does.
bool RouteLibraryOption(const CString& key, const CString& value, Dictionary& codecOptions,
                        Dictionary& formatOptions, Dictionary& scalerOptions);
