#include "formats/swf.h"

#include "common/files/fileaccess.h"

SwfHeader ReadSwfHeader(const CString& path)
{
    char first[4096];
    return ParseSwfHeader({first, ReadFileAt(path, first, sizeof first)});
}
