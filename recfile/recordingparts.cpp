/*
 * Finds out which files belong to one recording that was split. Names are built by NameOfPart and
 * taken apart by FirstPartOf, which accepts only what NameOfPart would build. PartsOf follows the
 * numbers upwards and compares the original names stored in the files, so that renamed recordings
 * are recognized too.
 */
#include "recfile/recordingparts.h"

#include <cstdlib>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "media/mediaprobes.h"
#include "recfile/recordingfile.h"
#include "recfile/recordingwriter.h"

CString WithoutExtension(std::string_view path)
{
    return CString(path.substr(0, path.size() - GetFileExtension(path).size()));
}

bool IsRecordingTitle(std::string_view title)
{
    constexpr std::string_view moment = "0000-00-00_000000";
    CString shape(title);
    for (char& c : shape)
        if (c >= '0' && c <= '9') c = '0';
    // "2024-05-01_101500_2" becomes "0000-00-00_000000_0": it starts with the moment, and only
    // zeros and underscores follow.
    return shape.starts_with(moment) && shape.find_first_not_of("0_", moment.size()) == shape.npos;
}

CString NameOfPart(const CString& firstPart, int number)
{
    return WithoutExtension(firstPart) + Format("_%d", number) + GetFileExtension(firstPart);
}

CString FirstPartOf(const CString& file)
{
    const CString title = WithoutExtension(file);
    const size_t line = title.rfind('_');
    if (line == title.npos) return file;
    const CString first = title.substr(0, line) + GetFileExtension(file);
    const int number = std::atoi(title.c_str() + line + 1);
    // Building the name again rejects other spellings: "Tour_02.mp4" gives 2, but its name would
    // be "Tour_2.mp4".
    return number >= 2 && NameOfPart(first, number) == file && FileExists(first) ? first : file;
}

// Returns the name that the recorder has given to the file, without its extension, or an empty text if the
// file doesn't contain it, as those of earlier versions.
static CString OriginalNameOf(const CString& file)
{
    RecordingFile recording;
    // A protected recording also gets here, as its header can still hold the name.
    if (recording.Open(file) != RecordingError::NotARecording)
        return FieldText(recording.head.header.originalName);
    const CString comment = GetMediaComment(file);
    return IsRecordingTitle(comment) ? comment : "";
}

// Returns whether the recording may have gone on in another file because this one had no more room.
static bool IsFull(const CString& file)
{
    // From nine tenths of the limit on, the file counts as full.
    if (GetFileSizeByName(file) > MaxRecordingBytes / 10 * 9) return true;
    RecordingFile recording;
    return recording.Open(file) == RecordingError::None &&
           recording.head.video.frameCount >= RecordingWriter::MaxFrames;
}

CStringArray PartsOf(const CString& file)
{
    CStringArray parts{file};
    // Saves opening the file in the usual case of a single part.
    if (!FileExists(NameOfPart(file, 2))) return parts;
    const CString original = OriginalNameOf(file);
    const bool isNamedByUser = !IsRecordingTitle(GetFileTitleOfPath(file));
    for (int number = 2; FileExists(NameOfPart(file, number)); ++number) {
        const CString next = NameOfPart(file, number), nextOriginal = OriginalNameOf(next);
        const bool isKnown = !original.empty() && !nextOriginal.empty();
        // If both files know their original names, these alone decide. Otherwise a name given by
        // the user is doubtful, and the next file counts only if the one before it was full.
        if (isKnown ? nextOriginal != NameOfPart(original, number) : isNamedByUser && !IsFull(parts.back()))
            break;
        parts.push_back(next);
    }
    return parts;
}
