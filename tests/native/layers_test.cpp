// Checks the rules for includes in CONTRIBUTING.md.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <regex>
#include <set>
#include <string>
#include <vector>

namespace {

const std::vector<std::string> layers{
    "framework",      "common",          "skin",           "media/engine",      "media",
    "audio",          "recfile",         "formats",        "playback",          "recorder",
    "editor",         "editor/effects",  "editor/project", "editor/render",     "editor/preview",
    "editor/dialogs", "editor/timeline", "editor/panels",  "editor/production", "editor/app",
    "player",         "spare",
};

// Returns the position of a file's module in the list, or the size of the list if it is in none of them. The
// longest matching name counts.
size_t LayerOf(const std::string& path)
{
    size_t best = layers.size();
    for (size_t i = 0; i < layers.size(); ++i)
        if (path.starts_with(layers[i] + "/") &&
            (best == layers.size() || layers[i].size() > layers[best].size()))
            best = i;
    return best;
}

bool MayKnow(size_t layer, size_t other)
{
    // The editor and the recorder must not include each other.
    if (layers[layer].starts_with("editor") && layers[other] == "recorder") return false;
    return other <= layer;
}

void ForEachLine(const std::function<void(const std::string& path, const std::string& line)>& look)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCE_FOLDER)) {
        const std::string path = std::filesystem::relative(entry.path(), SOURCE_FOLDER).generic_string();
        if (LayerOf(path) == layers.size() || !(path.ends_with(".h") || path.ends_with(".cpp"))) continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) look(path, line);
    }
}

TEST(Layers, IncludeOnlyTheLayersAbove)
{
    int includes = 0;
    ForEachLine([&](const std::string& path, const std::string& line) {
        if (!line.starts_with("#include \"")) return;
        const std::string included = line.substr(10, line.rfind('"') - 10);
        const size_t other = LayerOf(included);
        if (other == layers.size() || path == "editor/main.cpp") return;
        ++includes;
        EXPECT_TRUE(MayKnow(LayerOf(path), other)) << path << " includes " << included;
    });
    EXPECT_GT(includes, 20);
}

// Whoever reads the files of a project's content in this order meets nothing that is explained later.
TEST(Layers, TheFilesOfTheContentKnowEachOtherInOneDirection)
{
    const std::string folder = "editor/project/content/";
    std::map<std::string, std::set<std::string>> known; // by the names without extensions
    ForEachLine([&](const std::string& path, const std::string& line) {
        if (!path.starts_with(folder) || !line.starts_with("#include \"" + folder)) return;
        const size_t name = line.rfind('/') + 1;
        const std::string file = path.substr(folder.size(), path.rfind('.') - folder.size()),
                          other = line.substr(name, line.rfind('.') - name);
        if (file != other) known[file].insert(other);
    });
    EXPECT_GT(known.size(), 5);
    // Removes the files that know only those that were removed before, until none is left.
    for (size_t left = known.size() + 1; !known.empty() && known.size() < left;) {
        left = known.size();
        std::set<std::string> rest;
        for (const auto& [file, others] : known) rest.insert(file);
        std::erase_if(known, [&](const auto& file) {
            return std::ranges::none_of(file.second, [&](auto& other) { return rest.contains(other); });
        });
    }
    std::string circle;
    for (const auto& [file, others] : known) circle += file + " ";
    EXPECT_EQ(circle, "");
}

// Files that no program uses must be in the folder "spare", and those that a program uses must not.
TEST(Layers, KeepUnusedCodeInItsOwnFolder)
{
    std::map<std::string, std::vector<std::string>> included; // the included files of each source and header
    const std::regex include(R"re(#include "(.+)")re");
    ForEachLine([&](const std::string& path, const std::string& line) {
        std::vector<std::string>& names = included[path];
        std::smatch found;
        if (std::regex_match(line, found, include)) names.push_back(found[1]);
    });
    const auto isSpare = [](const std::string& path) { return path.starts_with("spare/"); };

    std::set<std::string> reached;
    const std::function<void(const std::string&)> reach = [&](const std::string& path) {
        if (!included.contains(path) || !reached.insert(path).second) return;
        for (const std::string& name : included[path]) {
            EXPECT_FALSE(isSpare(name)) << path << " includes " << name;
            reach(name);
        }
        if (path.ends_with(".h")) reach(path.substr(0, path.size() - 2) + ".cpp");
    };
    for (const auto& [path, names] : included)
        if (path.ends_with("main.cpp")) reach(path);
    EXPECT_GT(reached.size(), 500u);
    // If a source has no header of its own, it implements a part of the first header that it includes.
    for (size_t before = 0; before != reached.size();) {
        before = reached.size();
        for (const auto& [path, names] : included)
            if (path.ends_with(".cpp") && !included.contains(path.substr(0, path.size() - 4) + ".h") &&
                !names.empty() && reached.contains(names[0]))
                reach(path);
    }
    for (const auto& [path, names] : included)
        EXPECT_TRUE(isSpare(path) || path == "framework/addresswait.h" ||
                    path.starts_with("framework/standard/") || reached.contains(path))
            << "no program reaches " << path;
}

// If two classes have the same name, the linker uses the inline members of one of them for both without a
// warning.
TEST(Layers, HaveUniqueClassNames)
{
    const std::regex definition(R"((?:class|struct) (\w+)( :.*)?)");
    std::map<std::string, std::string> headers;
    ForEachLine([&](const std::string& path, const std::string& line) {
        std::smatch found;
        if (!path.ends_with(".h") || !std::regex_match(line, found, definition)) return;
        EXPECT_EQ(headers.emplace(found[1], path).first->second, path) << found[1];
    });
    EXPECT_GT(headers.size(), 20u);
}

// When a thread ends, this compiler destroys its thread_local objects after their memory was released. So
// only types without a destructor are allowed.
TEST(Layers, KeepOnlyPlainValuesPerThread)
{
    const std::regex plain(R"(thread_local (.*\* |bool |int |DWORD |H[A-Z]+ ))");
    ForEachLine([&](const std::string& path, const std::string& line) {
        if (line.find("thread_local ") == std::string::npos || line.find("//") != std::string::npos) return;
        EXPECT_TRUE(std::regex_search(line, plain)) << path << ": " << line;
    });
}

} // namespace
