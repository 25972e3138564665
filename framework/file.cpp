#include "framework/file.h"

#include <algorithm>

#include "framework/wide.h"

CHandle OpenFileHandle(std::string_view path, DWORD access, DWORD share, DWORD disposition, DWORD flags)
{
    const HANDLE handle =
        CreateFileW(WidePath(path).c_str(), access, share, nullptr, disposition, flags, nullptr);
    return CHandle(handle == INVALID_HANDLE_VALUE ? nullptr : handle);
}

std::optional<CString> ReadWholeFile(std::string_view path)
{
    const CHandle file =
        OpenFileHandle(path, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE, OPEN_EXISTING);
    LARGE_INTEGER size;
    if (!file || !GetFileSizeEx(file, &size)) return {};
    CString content(size_t(size.QuadPart), '\0');
    for (size_t done = 0; done < content.size();) {
        DWORD read = 0;
        const DWORD wanted = DWORD(std::min<size_t>(content.size() - done, 1 << 30));
        if (!ReadFile(file, content.data() + done, wanted, &read, nullptr)) return {};
        if (!read) content.resize(done); // cut shorter by somebody meanwhile
        done += read;
    }
    return content;
}

static bool WriteAll(HANDLE file, std::string_view content)
{
    while (!content.empty()) {
        DWORD written = 0;
        const DWORD wanted = DWORD(std::min<size_t>(content.size(), 1 << 30));
        if (!WriteFile(file, content.data(), wanted, &written, nullptr) || !written) return false;
        content.remove_prefix(written);
    }
    return true;
}

bool ReplaceWholeFile(std::string_view path, std::string_view content)
{
    const CString temporary = Format("%.*s.%lu.new", int(path.size()), path.data(), GetCurrentThreadId());
    CHandle file = OpenFileHandle(temporary, GENERIC_WRITE, 0, CREATE_ALWAYS);
    if (!file) return false;
    const bool written = WriteAll(file, content);
    file.Reset();
    if (written &&
        MoveFileExW(WidePath(temporary).c_str(), WidePath(path).c_str(), MOVEFILE_REPLACE_EXISTING))
        return true;
    DeleteFileW(WidePath(temporary).c_str());
    return false;
}
