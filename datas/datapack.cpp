// DataPack PLAINLIST TARGET SOURCE...: converts the data files of the source folders for the product.
//
// NAME.txt, NAME.png and NAME.xml become the encrypted file NAME.dat (init.msk.txt becomes init.msk), unless
// the list contains them. Other files are copied, except sources such as .cpp and .svg. Files that are up to
// date are skipped.
#include <windows.h>
#include <shlwapi.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "recfile/data/datacipher.h"

namespace {

using Path = std::filesystem::path;
using Patterns = std::vector<Path>;

bool EndsIn(const Path& path, std::initializer_list<const char*> extensions)
{
    return std::ranges::any_of(extensions, [&](const char* one) { return path.extension() == one; });
}

CString Read(const Path& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file) throw std::runtime_error("cannot read " + path.string());
    std::ostringstream content;
    content << file.rdbuf();
    return std::move(content).str();
}

void Write(const Path& path, const CString& content)
{
    if (exists(path) && Read(path) == content) return;
    create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    if (!file.write(content.data(), content.size()).flush())
        throw std::runtime_error("cannot write " + path.string());
}

Patterns ReadPatterns(const Path& list)
{
    Patterns patterns;
    std::istringstream lines(Read(list));
    for (CString line; std::getline(lines, line);)
        if (!line.empty() && !line.starts_with("//")) patterns.push_back(Path(line).make_preferred());
    return patterns;
}

bool IsListed(const Path& name, const Patterns& patterns)
{
    return std::ranges::any_of(patterns,
                               [&](const Path& one) { return PathMatchSpecW(name.c_str(), one.c_str()); });
}

// Uses CR LF between the lines. There is none after the last line, because programs count the lines.
CString WithProductLineEnds(std::string_view text)
{
    CString result;
    for (const char character : text) {
        if (character == '\n' && !result.ends_with('\r')) result += '\r';
        result += character;
    }
    if (result.ends_with("\r\n")) result.resize(result.size() - 2);
    return result;
}

void PackFile(const Path& source, Path name, const Path& target, const Patterns& plain)
{
    CString content = Read(source);
    if (EndsIn(name, {".txt", ".png", ".xml"}) && !IsListed(name, plain)) {
        if (name.extension() == ".txt") content = WithProductLineEnds(content);
        name.replace_extension(name.stem().has_extension() ? "" : ".dat");
        if (!IsListed(name, plain)) content = DataCipher::PackDataFile(content).value();
    }
    Write(target / name, content);
}

} // namespace

int wmain(int count, wchar_t** arguments)
try {
    if (count < 4) throw std::runtime_error("usage: DataPack PLAINLIST TARGET SOURCE...");
    const Path list = arguments[1], target = arguments[2];
    const Patterns plain = ReadPatterns(list);
    for (int i = 3; i < count; ++i) {
        const Path tree = arguments[i];
        for (const auto& entry : std::filesystem::recursive_directory_iterator(tree)) {
            const Path name = entry.path().lexically_relative(tree);
            const bool servesTheBuild =
                name == list.filename() || EndsIn(name, {".svg", ".cmake", ".cpp", ".py", ".sh", ".md"});
            if (entry.is_regular_file() && !servesTheBuild) PackFile(entry.path(), name, target, plain);
        }
    }
    return 0;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "DataPack: %s\n", failure.what());
    return 1;
}
