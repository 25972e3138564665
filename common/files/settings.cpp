#include "common/files/settings.h"

#include <cstdlib>

#include "common/files/inifile.h"
#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "framework/file.h"

namespace {

// Every program holds this lock while it changes or reads a settings file. Without it, changes by two
// programs at once would be lost, and a file that is open for reading can't be replaced.
class SettingsLock
{
public:
    explicit SettingsLock(DWORD milliseconds) : mutex(CreateMutexW(nullptr, FALSE, L"VestrelSettings"))
    {
        const DWORD result = WaitForSingleObject(mutex, milliseconds);
        held = result == WAIT_OBJECT_0 || result == WAIT_ABANDONED;
    }
    SettingsLock(const SettingsLock&) = delete;
    ~SettingsLock()
    {
        if (held) ReleaseMutex(mutex);
    }
    explicit operator bool() const { return held; }

private:
    CHandle mutex;
    bool held;
};

} // namespace

CString ReadProfileText(std::string_view path)
{
    // Reading is also safe without the lock. The program that writes just has to wait a little.
    const SettingsLock lock(50);
    return TextOfBytes(ReadWholeFile(path).value_or(""));
}

CString ReadProfileString(std::string_view path, std::string_view section, std::string_view key)
{
    return GetIniValue(ReadProfileText(path), section, key);
}

int ReadProfileInt(std::string_view path, std::string_view section, std::string_view key)
{
    return std::atoi(ReadProfileString(path, section, key).c_str());
}

bool ReadProfileBool(std::string_view path, std::string_view section, std::string_view key)
{
    return ReadProfileInt(path, section, key) != 0;
}

bool WriteProfileStrings(std::string_view path, std::string_view section,
                         const std::vector<ProfileValue>& values)
{
    // This limits how long a window can hang if the other program doesn't release the lock.
    const SettingsLock lock(2000);
    if (!lock) return false;
    const auto old = ReadWholeFile(path);
    if (!old && FileExists(path)) return false; // it can't be read, so it must not be replaced
    CString text = TextOfBytes(old.value_or(""));
    for (const auto& [key, value] : values) text = SetIniValue(text, section, key, value);
    return text == old || ReplaceWholeFile(path, text);
}

bool WriteProfileString(std::string_view path, std::string_view section, std::string_view key,
                        std::string_view value)
{
    return WriteProfileStrings(path, section, {{CString(key), CString(value)}});
}

bool WriteProfileInt(std::string_view path, std::string_view section, std::string_view key, int value)
{
    return WriteProfileString(path, section, key, Format("%d", value));
}
