// The kinds of files that a recording can become.
#pragma once

#include <array>

#include "framework/text.h"

enum class OutputFormat
{
    Wqz = 0,
    Exe = 2,
    Avi,
    Wmv,
    Swf,
    Mp4,
    Flv,
    ThreeGp
};

struct OutputFormatInfo
{
    OutputFormat format;
    const char* key; // in the settings file
    const char* extension;
    bool isEncoded; // a film from the start; the others are recorded in our own format
};

inline constexpr std::array<OutputFormatInfo, 8> OutputFormats{{
    {OutputFormat::Wqz, "QDE", ".wqz", false},
    {OutputFormat::Exe, "EXE", ".exe", false},
    {OutputFormat::Avi, "AVI", ".avi", true},
    {OutputFormat::Wmv, "WMV", ".wmv", true},
    {OutputFormat::Swf, "SWF", ".swf", false},
    {OutputFormat::Mp4, "MP4", ".mp4", true},
    {OutputFormat::Flv, "FLV", ".flv", true},
    {OutputFormat::ThreeGp, "3GP", ".3gp", true},
}};

const OutputFormatInfo& InfoOf(OutputFormat format);
// By its extension; null for a file of another kind.
const OutputFormatInfo* FormatOfPath(std::string_view path);
inline bool HasFormat(std::string_view path, OutputFormat format)
{
    return FormatOfPath(path) == &InfoOf(format);
}
// "C:\Films\Tour.mp4" without ".mp4".
CString WithoutExtension(std::string_view path);

// A path in the folder that is named after this moment, and that no other recording has, finished or not.
CString NewRecordingPath(const CString& folder, OutputFormat format);
// Whether a recording of ours can have this name, without its extension: also a further part of a split one.
bool IsRecordingTitle(std::string_view title);
// The local time as strftime writes it.
CString FormatLocalTime(const char* format);
