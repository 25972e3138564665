#include "recorder/settings/outputformat.h"

#include <algorithm>
#include <cstring>
#include <ctime>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "recfile/recordingfile.h"
#include "recfile/recordingwriter.h"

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

CString WithoutExtension(std::string_view path)
{
    return CString(path.substr(0, path.size() - GetFileExtension(path).size()));
}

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
    const CString moment = folder + "\\" + TitleForNow();
    CString name = moment;
    for (int number = 2; CountMatchingFiles(name + ".*") > 0; ++number) name = moment + Format("_%d", number);
    return name + InfoOf(format).extension;
}

bool IsRecordingTitle(std::string_view title)
{
    constexpr std::string_view moment = "0000-00-00_000000";
    CString shape(title);
    for (char& c : shape)
        if (c >= '0' && c <= '9') c = '0';
    return shape.starts_with(moment) && shape.find_first_not_of("0_", moment.size()) == shape.npos;
}

CString NameOfPart(const CString& firstPart, int number)
{
    return WithoutExtension(firstPart) + Format("_%d", number) + GetFileExtension(firstPart);
}

// Returns whether the recording may have gone on in another file because this one had no more room.
static bool IsFull(const CString& file)
{
    if (GetFileSizeByName(file) > MaxRecordingBytes / 10 * 9) return true;
    RecordingFile recording;
    return recording.Open(file) == RecordingError::None &&
           recording.head.video.frameCount >= RecordingWriter::MaxFrames;
}

CStringArray PartsOf(const CString& file)
{
    CStringArray parts{file};
    const bool isNamedByUser = !IsRecordingTitle(GetFileTitleOfPath(file));
    for (int number = 2; FileExists(NameOfPart(file, number)); ++number) {
        if (isNamedByUser && !IsFull(parts.back())) break;
        parts.push_back(NameOfPart(file, number));
    }
    return parts;
}

CString FormatLocalTime(const char* format)
{
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_s(&local, &now);
    char text[64];
    return {text, std::strftime(text, sizeof text, format, &local)};
}
