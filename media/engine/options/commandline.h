// Takes a command line apart: options for the job, then for each file its options and its name.
// "-i" stands before the name of an input, an output's name stands alone.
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
    // What the table does not know goes to the libraries, sorted by who understands it.
    Dictionary codecOptions, formatOptions, scalerOptions;
};

struct CommandLine
{
    std::vector<ParsedOption> options;
    std::vector<FileGroup> inputs, outputs;
};

// The arguments do not begin with a program's name.
CommandLine SplitCommandLine(const CStringArray& arguments);

void ApplyOptions(OptionScope& scope, const std::vector<ParsedOption>& options);

// Puts an option where the libraries look for it. False when none of them knows it.
bool RouteLibraryOption(const CString& key, const CString& value, Dictionary& codecOptions,
                        Dictionary& formatOptions, Dictionary& scalerOptions);
