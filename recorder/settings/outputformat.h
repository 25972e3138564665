// The file formats of recordings.
#pragma once

#include <array>

#include "recfile/recordingparts.h"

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
    bool isEncoded; // encoded directly; others are first recorded in our own format
    bool hasSound;  // If not, the recording is kept beside the new file, because it has the voice.
};

inline constexpr std::array<OutputFormatInfo, 8> OutputFormats{{
    {OutputFormat::Wqz, "QDE", ".wqz", false, true},
    {OutputFormat::Exe, "EXE", ".exe", false, true},
    {OutputFormat::Avi, "AVI", ".avi", true, true},
    {OutputFormat::Wmv, "WMV", ".wmv", true, true},
    {OutputFormat::Swf, "SWF", ".swf", false, false},
    {OutputFormat::Mp4, "MP4", ".mp4", true, true},
    {OutputFormat::Flv, "FLV", ".flv", true, true},
    {OutputFormat::ThreeGp, "3GP", ".3gp", true, true},
}};

const OutputFormatInfo& InfoOf(OutputFormat format);
// Returns the format for the path's extension, or null if there is none.
const OutputFormatInfo* FormatOfPath(std::string_view path);
inline bool HasFormat(std::string_view path, OutputFormat format)
{
    return FormatOfPath(path) == &InfoOf(format);
}

// Returns a path in the folder with the current time in its name. No other recording uses it, not even an
// unfinished one.
CString NewRecordingPath(const CString& folder, OutputFormat format);
// Returns the usual name of a recording that starts now.
CString ExampleRecordingName(OutputFormat format);
// Returns the name of the film that the webcam has made beside a recording of the screen.
CString WebcamFilmOf(const CString& firstPart);
// Returns the files of that film, which also continues in NAME_2 and so on, or nothing if there is none. They
// also belong to recordings with the same name and another extension, see NamesakesOf. Don't delete them
// while there are any.
CStringArray WebcamFilesOf(const CString& firstPart);
CStringArray FilesOfWebcamFilm(const CString& film);
// Formats the local time like strftime.
CString FormatLocalTime(const char* format);
