#include "spare/common/sharedfile.h"

#include "common/files/fileaccess.h"

static CHandle sharedFile;

bool WriteSharedFile(std::string_view path, const void* data, size_t count, int64_t& position)
{
    return WriteFileChunk(sharedFile, path, data, count, position);
}

bool CloseSharedFile()
{
    const CHandle ended = std::move(sharedFile);
    return bool(ended);
}
