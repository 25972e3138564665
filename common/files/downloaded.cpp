#include "common/files/downloaded.h"

#include <windows.h>

#include <algorithm>
#include <tuple>

#include "common/files/fileaccess.h"
#include "framework/file.h"

static CString MarkOf(std::string_view path)
{
    return CString(path) + ":Zone.Identifier";
}

static bool IsSlash(char c)
{
    return c == '\\' || c == '/';
}

CString ServerOf(std::string_view path)
{
    const auto end = std::find_if(path.begin() + std::min<size_t>(path.size(), 2), path.end(), IsSlash);
    CString server(path.begin(), end);
    std::ranges::transform(server, server.begin(), [](char c) {
        return c == '/' ? '\\' : c >= 'A' && c <= 'Z' ? char(c - 'A' + 'a') : c;
    });
    return server;
}

CString ComputerOf(const CString& path)
{
    const CString server = ServerOf(path);
    return server.ends_with('?') || server.ends_with('.') ? path : server;
}

bool IsDownloaded(std::string_view path)
{
    constexpr std::string_view key = "ZoneId=";
    constexpr char internet = '3'; // "4" stands for untrusted places
    const CString mark = ReadWholeFile(MarkOf(path)).value_or("");
    const size_t at = mark.find(key);
    return at != CString::npos && at + key.size() < mark.size() && mark[at + key.size()] >= internet;
}

void CopyDownloadMark(std::string_view from, std::string_view to)
{
    if (const auto mark = ReadWholeFile(MarkOf(from)))
        std::ignore = WriteFileAt(MarkOf(to), mark->data(), mark->size());
}

bool IsOnOtherComputer(std::string_view path, std::string_view folder)
{
    if (path.size() < 2 || !IsSlash(path[0]) || (!IsSlash(path[1]) && path[1] != '?')) return false;
    // "\\?\C:\" is this computer, but "\\?\UNC\" and other names of devices may lead anywhere. With other
    // slashes, Windows follows "..", which can leave the drive.
    const bool isDrive =
        path.starts_with("\\\\?\\") && path.substr(std::min<size_t>(path.size(), 5)).starts_with(":\\");
    const CString server = ServerOf(path);
    return !isDrive && (server.ends_with('?') || server.ends_with('.') || server != ServerOf(folder));
}
