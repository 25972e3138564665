#include "spare/common/lengthprefixedblock.h"

#include <algorithm>

#include "common/files/fileaccess.h"
#include "spare/common/fileaccess.h"

std::vector<uint8_t> ReadLengthPrefixedBlock(CHandle& file, std::string_view path, int64_t& position,
                                             size_t lengthBytes)
{
    int32_t length = 0;
    lengthBytes = std::min(lengthBytes, sizeof length);
    size_t read = ReadFileChunk(file, path, &length, lengthBytes, position);
    position += int64_t(read);
    if (read < lengthBytes || length <= 0 || length > GetFileSizeByName(path) - position) return {};
    std::vector<uint8_t> block(static_cast<size_t>(length));
    read = ReadFileChunk(file, path, block.data(), block.size());
    position += int64_t(read);
    block.resize(read);
    return block;
}
