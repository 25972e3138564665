#include "tests/support/folder.h"

#include <filesystem>

#include "framework/wide.h"

TestFolder::TestFolder()
{
    static int count = 0;
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("test" + std::to_string(++count));
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    path = Narrow(folder.wstring());
}

TestFolder::~TestFolder()
{
    std::error_code ignored;
    std::filesystem::remove_all(WidePath(path), ignored);
}
