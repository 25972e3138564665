#include "spare/common/downloads.h"

#include <gtest/gtest.h>

#include "common/files/paths.h"
#include "framework/file.h"
#include "tests/support/webserver.h"

namespace {

CString Bytes(size_t count)
{
    CString bytes;
    for (size_t i = 0; i < count; ++i) bytes += char(i % 251);
    return bytes;
}

} // namespace

TEST(Downloads, AFileIsCompleteOrAFailureIsReported)
{
    const WebServer server;
    const TestFolder folder;
    const CString site = "http://" + server.host, path = folder.path + "\\файл", log = folder.path + "\\log";
    for (const size_t count : {100'001, 32'000, 0}) {
        EXPECT_TRUE(DownloadUrlToFile(site + Format("/bytes/%zu", count), path, log));
        EXPECT_TRUE(ReadWholeFile(path) == Bytes(count)) << count;
    }
    EXPECT_FALSE(DownloadUrlToFile("nothing", path, log));
    EXPECT_FALSE(FileExists(log));

    for (const auto& [url, step, left] : {std::tuple(site + "/missing", "InternetOpenUrl: ", "old"),
                                          {"http://127.0.0.1:1/", "InternetOpenUrl: 2efd", "old"},
                                          {site + "/broken", "InternetReadFile Error: ", "half"}}) {
        EXPECT_TRUE(ReplaceWholeFile(path, "old"));
        EXPECT_TRUE(ReplaceWholeFile(log, ""));
        EXPECT_FALSE(DownloadUrlToFile(url, path, log));
        EXPECT_TRUE(ReadWholeFile(log)->starts_with(step)) << *ReadWholeFile(log);
        EXPECT_EQ(ReadWholeFile(path), left);
    }
    EXPECT_FALSE(DownloadUrlToFile(site + "/bytes/5", folder.path + "\\no\\folder", log));
    EXPECT_EQ(ReadWholeFile(log), "fopen: 3");
}

TEST(Downloads, ABufferGetsWhatFits)
{
    const WebServer server;
    const CString site = "http://" + server.host;
    size_t total = 0;
    for (const size_t count : {70'000, 40'000, 10}) {
        CString buffer(50'001, '#');
        EXPECT_TRUE(
            DownloadUrlToBuffer(site + Format("/bytes/%zu", count), std::span(buffer).first(50'000), total));
        EXPECT_EQ(total, std::min<size_t>(count, 50'000));
        EXPECT_TRUE(buffer.starts_with(Bytes(total) + '#'));
    }
    char buffer[64];
    for (const char* page : {"/missing", "/broken"})
        EXPECT_FALSE(DownloadUrlToBuffer(site + page, buffer, total));
    EXPECT_TRUE(CheckUrlReadable(site + "/bytes/1"));
    EXPECT_FALSE(CheckUrlReadable(site + "/bytes/0"));
    EXPECT_TRUE(ProbeUrl(site + "/missing"));
    EXPECT_FALSE(ProbeUrl("http://127.0.0.1:1/"));
}
