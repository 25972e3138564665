// A room knows only the rooms above it.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <regex>
#include <string>
#include <vector>

namespace {

const std::vector<std::string> rooms{
    "framework",      "common",          "skin",           "media/engine",      "media",
    "audio",          "recfile",         "formats",        "playback",          "recorder",
    "editor",         "editor/effects",  "editor/project", "editor/render",     "editor/preview",
    "editor/dialogs", "editor/timeline", "editor/panels",  "editor/production", "editor/app",
    "player",
};

// The place in the order of the room that a path lies in: the longest name that fits; the number of rooms for
// none.
size_t RoomOf(const std::string& path)
{
    size_t best = rooms.size();
    for (size_t i = 0; i < rooms.size(); ++i)
        if (path.starts_with(rooms[i] + "/") &&
            (best == rooms.size() || rooms[i].size() > rooms[best].size()))
            best = i;
    return best;
}

bool MayKnow(size_t room, size_t other)
{
    // The two programs never meet.
    if (rooms[room].starts_with("editor") && rooms[other] == "recorder") return false;
    return other <= room;
}

void ForEachLine(const std::function<void(const std::string& path, const std::string& line)>& look)
{
    for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCE_FOLDER)) {
        const std::string path = std::filesystem::relative(entry.path(), SOURCE_FOLDER).generic_string();
        if (RoomOf(path) == rooms.size() || !(path.ends_with(".h") || path.ends_with(".cpp"))) continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) look(path, line);
    }
}

TEST(Rooms, KnowOnlyTheRoomsAbove)
{
    int includes = 0;
    ForEachLine([&](const std::string& path, const std::string& line) {
        if (!line.starts_with("#include \"")) return;
        const std::string included = line.substr(10, line.rfind('"') - 10);
        const size_t other = RoomOf(included);
        if (other == rooms.size() || path == "editor/main.cpp") return;
        ++includes;
        EXPECT_TRUE(MayKnow(RoomOf(path), other)) << path << " includes " << included;
    });
    EXPECT_GT(includes, 20);
}

// The linker takes the inline members of one of them for both, without a word.
TEST(Rooms, HaveNoTwoClassesOfOneName)
{
    const std::regex definition(R"((?:class|struct) (\w+)( :.*)?)");
    std::map<std::string, std::string> homes;
    ForEachLine([&](const std::string& path, const std::string& line) {
        std::smatch found;
        if (!path.ends_with(".h") || !std::regex_match(line, found, definition)) return;
        EXPECT_EQ(homes.emplace(found[1], path).first->second, path) << found[1];
    });
    EXPECT_GT(homes.size(), 20u);
}

// At the end of a thread our compiler destroys its objects after it has given their memory back.
TEST(Rooms, KeepOnlyPlainValuesForAThread)
{
    const std::regex plain(R"(thread_local (.*\* |bool |int |DWORD |H[A-Z]+ ))");
    ForEachLine([&](const std::string& path, const std::string& line) {
        if (line.find("thread_local ") == std::string::npos || line.find("//") != std::string::npos) return;
        EXPECT_TRUE(std::regex_search(line, plain)) << path << ": " << line;
    });
}

} // namespace
