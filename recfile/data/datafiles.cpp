/*
 * Reads data files through one helper that loads and unpacks the whole file and puts an empty
 * string in place of a failed step.
 */
#include "recfile/data/datafiles.h"

#include "common/files/fileaccess.h"
#include "common/text/strings.h"
#include "framework/file.h"
#include "recfile/data/datacipher.h"

static CString ReadDataFile(std::string_view path)
{
    return DataCipher::UnpackDataFile(ReadWholeFile(path).value_or("")).value_or("");
}

CString ReadDataFileText(std::string_view path)
{
    // c_str() ends the copy at the first zero byte, while the CString itself would go on.
    return ReadDataFile(path).c_str();
}

void LoadDataFileStrings(std::string_view path, std::string_view delimiter, CStringArray& strings)
{
    for (CString& piece : SplitString(ReadDataFileText(path), delimiter)) strings.push_back(std::move(piece));
}

ImagePtr LoadDataFileImage(std::string_view path)
{
    char beginning[DataCipher::MarkBytes];
    // Reading the first bytes is enough to choose, so a plain picture goes to the loader by its
    // path.
    const bool isPacked = DataCipher::IsPacked({beginning, ReadFileAt(path, beginning, sizeof beginning)});
    if (!isPacked) return LoadImageFromFile(path);
    const CString content = ReadDataFile(path);
    return LoadImageFromBytes(std::as_bytes(std::span(content)));
}
