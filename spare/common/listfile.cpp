#include "spare/common/listfile.h"

#include <cstdlib>
#include <cstring>

#include "common/files/fileaccess.h"
#include "common/files/textfile.h"
#include "common/text/strings.h"

std::vector<int> ReadNumberListFile(std::string_view path, std::string_view separator)
{
    std::vector<int> numbers;
    for (const CString& whole : ReadTextFileToArray(path, separator)) {
        const CString piece = Trim(whole);
        if (piece[0] >= '0' && piece[0] <= '9') numbers.push_back(std::atoi(piece.c_str()));
    }
    return numbers;
}

template<class Value>
static std::vector<int> ReadValues(std::string_view path)
{
    const auto bytes = LoadFileToBuffer(path);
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
