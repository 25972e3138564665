#include "recorder/settings/outputformat.h"

#include <algorithm>
#include <cstring>
#include <ctime>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"

const OutputFormatInfo& InfoOf(OutputFormat format)
{
    return *std::ranges::find(OutputFormats, format, &OutputFormatInfo::format);
}

const OutputFormatInfo* FormatOfPath(std::string_view path)
{
    const CString extension = GetFileExtension(path);
    for (const OutputFormatInfo& info : OutputFormats)
        if (_stricmp(extension.c_str(), info.extension) == 0) return &info;
    return nullptr;
}

// Later names must come later in the alphabet, because that is how older recordings are found. Another form
// must be added to IsRecordingTitle, which has to accept the names of existing recordings, too.
static CString TitleForNow()
{
    return FormatLocalTime("%Y-%m-%d_%H%M%S");
}

CString ExampleRecordingName(OutputFormat format)
{
    return TitleForNow() + InfoOf(format).extension;
}

CString NewRecordingPath(const CString& folder, OutputFormat format)
{
    CString name;
    // Somebody else may have begun a recording in the same second. With a number, this one would seem to be
    // its next part.
    while (name = folder + "\\" + TitleForNow(), CountMatchingFiles(name + ".*") > 0) Sleep(50);
    return name + InfoOf(format).extension;
}

CString WebcamFilmOf(const CString& firstPart)
{
    return WithoutExtension(firstPart) + "_webcam.mp4";
}

CStringArray WebcamFilesOf(const CString& firstPart)
{
    return FilesOfWebcamFilm(WebcamFilmOf(firstPart));
}

CStringArray FilesOfWebcamFilm(const CString& film)
{
    CStringArray files;
    for (CString file = film; FileExists(file); file = NameOfPart(film, int(files.size()) + 1))
        files.push_back(file);
    return files;
}

CString FormatLocalTime(const char* format)
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_s(&local, &now);
    char text[64];
    return {text, std::strftime(text, sizeof text, format, &local)};
}
