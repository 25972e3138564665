#include "common/listfile.h"

#include <cstdlib>
#include <cstring>

#include "common/fileaccess.h"
#include "common/textfile.h"

std::vector<int> ReadNumberListFile(std::string_view path, std::string_view separator)
{
    std::vector<int> numbers;
    for (const CString& piece : ReadTextFileToArray(path, separator)) {
        const size_t first = piece.find_first_not_of(" \t\r\n");
        if (first != piece.npos && piece[first] >= '0' && piece[first] <= '9')
            numbers.push_back(std::atoi(piece.c_str() + first));
    }
    return numbers;
}

template<class Value>
static std::vector<int> ReadValues(std::string_view path)
{
    const auto bytes = ReadFileAlloc(path);
    std::vector<Value> values(bytes.size() / sizeof(Value));
    if (!values.empty()) std::memcpy(values.data(), bytes.data(), values.size() * sizeof(Value));
    return {values.begin(), values.end()};
}

std::vector<int> ReadInt16ArrayFile(std::string_view path)
{
    return ReadValues<int16_t>(path);
}

std::vector<int> ReadInt32ArrayFile(std::string_view path)
{
    return ReadValues<int32_t>(path);
}
