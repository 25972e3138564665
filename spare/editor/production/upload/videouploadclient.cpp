#include "spare/editor/production/upload/videouploadclient.h"

#include "common/files/settings.h"
#include "spare/common/internet.h"
#include "common/text/strings.h"
#include "editor/places.h"
#include "framework/file.h"
#include "framework/wide.h"

namespace {

constexpr size_t LongestAnswer = 1 << 16;

CString FormEncoded(const CString& text)
{
    CString encoded;
    for (const unsigned char character : text)
        encoded += character < 128 && std::isalnum(character) ? CString(1, char(character))
                                                              : Format("%%%02X", character);
    return encoded;
}

// Returns the response if its status is 200.
std::optional<CString> Post(const CString& host, const wchar_t* path, const CStringArray& headers,
                            CString body)
{
    CString lines;
    for (const CString& header : headers) {
        if (header.find_first_of("\r\n") != CString::npos) return {};
        lines += header + "\r\n";
    }
    const CStringArray address = SplitString(host, ":");
    if (address.empty() || address.size() > 2 || host.find('/') != CString::npos) return {};
    const auto port =
        INTERNET_PORT(address.size() > 1 ? std::atoi(address[1].c_str()) : INTERNET_DEFAULT_HTTPS_PORT);

    const CInternet session(InternetOpenW(nullptr, INTERNET_OPEN_TYPE_PRECONFIG, nullptr, nullptr, 0));
    const CInternet connection(InternetConnectW(session, Wide(address[0]).c_str(), port, nullptr, nullptr,
                                                INTERNET_SERVICE_HTTP, 0, 0));
    const wchar_t* accepted[]{L"text/*", nullptr};
    const CInternet request(HttpOpenRequestW(connection, L"POST", path, nullptr, nullptr, accepted,
                                             INTERNET_FLAG_SECURE | INTERNET_FLAG_NO_AUTO_REDIRECT |
                                                 INTERNET_FLAG_RELOAD | INTERNET_FLAG_NO_CACHE_WRITE |
                                                 INTERNET_FLAG_NO_COOKIES,
                                             0));
    if (!request ||
        !HttpSendRequestW(request, Wide(lines).c_str(), DWORD(-1), body.data(), DWORD(body.size())) ||
        QueryHttpNumber(request, HTTP_QUERY_STATUS_CODE) != HTTP_STATUS_OK)
        return {};
    CString answer;
    char block[4096];
    for (DWORD count = 1; count > 0; answer.append(block, count))
        if (answer.size() > LongestAnswer || !InternetReadFile(request, block, sizeof block, &count))
            return {};
    return answer;
}

} // namespace

UploadService UploadService::FromSettings()
{
    const auto read = [](const char* key) {
        return ReadProfileString(Places().LogConfigPath(), "Upload", key);
    };
    return {read("AccountHost"), read("DataHost"), read("Client"), read("Key")};
}

bool VideoUploadClient::Upload(const CString& entryPath, const CString& email, const CString& password)
{
    const bool agreed = Login(email, password) && RequestUploadToken(entryPath);
    Close();
    return agreed;
}

bool VideoUploadClient::Login(const CString& email, const CString& password)
{
    Close();
    const auto answer = Post(
        service.accountHost, L"/accounts/ClientLogin", {"Content-Type: application/x-www-form-urlencoded"},
        "AccountType=HOSTED_OR_GOOGLE&Email=" + FormEncoded(email) + "&Passwd=" + FormEncoded(password) +
            "&service=xapi&source=Brelkin-Cintraov-v4.5.0");
    for (const CString& line : SplitAnyOfToList(answer.value_or(""), "\r\n", true))
        if (line.starts_with("Auth=")) token = line;
    return !token.empty();
}

bool VideoUploadClient::RequestUploadToken(const CString& entryPath) const
{
    const std::optional<CString> entry = ReadWholeFile(entryPath);
    return entry && !token.empty() &&
           Post(service.dataHost, L"/action/GetUploadToken",
                {"Authorization: GoogleLogin " + token, "X-GData-Client: " + service.client,
                 "X-GData-Key: key=" + service.key, "Content-Type: application/atom+xml; charset=UTF-8"},
                *entry);
}
