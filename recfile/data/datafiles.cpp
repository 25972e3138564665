#include "recfile/data/datafiles.h"

#include "common/text/strings.h"
#include "framework/file.h"
#include "recfile/data/datacipher.h"

static CString ReadDataFile(std::string_view path)
{
    return DataCipher::UnpackDataFile(ReadWholeFile(path).value_or("")).value_or("");
}

CString ReadDataFileText(std::string_view path)
{
    return ReadDataFile(path).c_str();
}

void LoadDataFileStrings(std::string_view path, std::string_view delimiter, CStringArray& strings)
{
    for (CString& piece : SplitString(ReadDataFileText(path), delimiter)) strings.push_back(std::move(piece));
}

ImagePtr LoadDataFileImage(std::string_view path)
{
    const CString content = ReadDataFile(path);
    return content.size() < 16 ? nullptr : LoadImageFromBytes(std::as_bytes(std::span(content)));
}
