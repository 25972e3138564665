// A layer knows only the layers above it.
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
    "player",
};

// The place in the order of the layer that a path lies in: the longest name that fits; the number of layers
// for none.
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
    // The two programs never meet.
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

TEST(Layers, KnowOnlyTheLayersAbove)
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

// What no program reaches lies in a folder "spare", and only there.
TEST(Layers, KeepWhatNoProgramReachesInSpareFolders)
{
    std::map<std::string, std::vector<std::string>> included; // by each source and header
    const std::regex include(R"re(#include "(.+)")re");
    ForEachLine([&](const std::string& path, const std::string& line) {
        std::vector<std::string>& names = included[path];
        std::smatch found;
        if (std::regex_match(line, found, include)) names.push_back(found[1]);
    });
    const auto isSpare = [](const std::string& path) { return path.find("/spare/") != std::string::npos; };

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
    // A source without a header of its own implements a part of the first header that it includes.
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

// The linker takes the inline members of one of them for both, without a word.
TEST(Layers, HaveNoTwoClassesOfOneName)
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

// At the end of a thread our compiler destroys its objects after it has given their memory back.
TEST(Layers, KeepOnlyPlainValuesForAThread)
{
    const std::regex plain(R"(thread_local (.*\* |bool |int |DWORD |H[A-Z]+ ))");
    ForEachLine([&](const std::string& path, const std::string& line) {
        if (line.find("thread_local ") == std::string::npos || line.find("//") != std::string::npos) return;
        EXPECT_TRUE(std::regex_search(line, plain)) << path << ": " << line;
    });
}

} // namespace
