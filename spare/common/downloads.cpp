#include "spare/common/downloads.h"

#include "spare/common/internet.h"
#include "framework/file.h"
#include "framework/wide.h"

namespace {

constexpr size_t BlockSize = 32'000;

class Download
{
public:
    explicit Download(const CString& url)
    {
        if (url.find('/') == CString::npos) return;
        session.Reset(InternetOpenW(L"IEXPLORE", INTERNET_OPEN_TYPE_PRECONFIG, nullptr, nullptr, 0));
        if (session)
            request.Reset(InternetOpenUrlW(
                session, Wide(url).c_str(), nullptr, 0,
                INTERNET_FLAG_RELOAD | INTERNET_FLAG_NO_CACHE_WRITE | INTERNET_FLAG_TRANSFER_BINARY, 0));
        if (!request) Fail(session ? "InternetOpenUrl" : "InternetOpen Error");
    }

    bool WasAnswered() const { return bool(request); }
    bool WasGranted()
    {
        if (!request) return false;
        const auto status = QueryHttpNumber(request, HTTP_QUERY_STATUS_CODE).value_or(HTTP_STATUS_OK);
        return status == HTTP_STATUS_OK || Fail("InternetOpenUrl", ERROR_HTTP_INVALID_SERVER_RESPONSE);
    }

    // Returns 0 at the end, and nothing if it fails.
    std::optional<size_t> Read(std::span<char> buffer)
    {
        DWORD count = 0;
        if (!InternetReadFile(request, buffer.data(), DWORD(std::min(buffer.size(), BlockSize)), &count)) {
            Fail("InternetReadFile Error");
            return std::nullopt;
        }
        received += count;
        if (count == 0 && received < QueryHttpNumber(request, HTTP_QUERY_CONTENT_LENGTH).value_or(0)) {
            Fail("InternetReadFile Error", ERROR_INTERNET_CONNECTION_ABORTED);
            return std::nullopt;
        }
        return count;
    }

    bool SaveAs(const CString& path)
    {
        const CHandle file =
            OpenFileHandle(path, GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE, CREATE_ALWAYS);
        if (!file) return Fail("fopen");
        std::vector<char> block(BlockSize);
        while (const std::optional<size_t> count = Read(block)) {
            if (*count == 0) return true;
            if (WriteBytes(file, block.data(), *count) != *count) return Fail("WriteFile Error");
        }
        return false;
    }

    CString error;

private:
    bool Fail(const char* step, DWORD code = GetLastError())
    {
        error = Format("%s: %lx", step, code);
        return false;
    }

    CInternet session, request;
    uint64_t received = 0;
};

} // namespace

bool DownloadUrlToBuffer(const CString& url, std::span<char> buffer, size_t& total)
{
    total = 0;
    Download download(url);
    if (!download.WasGranted()) return false;
    while (total < buffer.size()) {
        const std::optional<size_t> count = download.Read(buffer.subspan(total));
        if (!count || *count == 0) return count.has_value();
        total += *count;
    }
    return true;
}

bool DownloadUrlToFile(const CString& url, const CString& path, const CString& logPath)
{
    Download download(url);
    if (download.WasGranted() && download.SaveAs(path)) return true;
    if (!download.error.empty() && !logPath.empty()) std::ignore = ReplaceWholeFile(logPath, download.error);
    return false;
}

bool CheckUrlReadable(const CString& url)
{
    char first[1];
    size_t total = 0;
    return DownloadUrlToBuffer(url, first, total) && total > 0;
}

bool ProbeUrl(const CString& url)
{
    return Download(url).WasAnswered();
}
