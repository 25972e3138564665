/*
 * Runs Linux commands from a Windows program under Wine. Start writes a script under a new
 * temporary name, which runs the command and leaves its messages in a .log file and its exit code
 * in a .code file. Finish waits for the code and passes the messages on. StartOutside skips
 * Finish, so it only reports whether the script was started.
 */
#include "tests/support/outside.h"

#include <tuple>

#include "common/files/fileaccess.h"
#include "common/text/numbers.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "tests/support/activity.h"

namespace {

CString NewTemporaryPath()
{
    wchar_t folder[MAX_PATH];
    GetTempPathW(MAX_PATH, folder);
    return Narrow(folder) + NewGuidString();
}

CString ShellWord(const CString& word)
{
    CString quoted = " '";
    for (const char character : word.find(":\\") == 1 ? UnixPath(word) : word)
        quoted += character == '\'' ? "'\\''" : CString(1, character);
    return quoted + "'";
}

// Wine doesn't return a handle for a Linux process, so a script writes the exit code to a file.
bool Start(const CStringArray& command, const OutsideFiles& files, const CString& base,
           const CString& more = {})
{
    CString script;
    for (const CString& word : command) script += ShellWord(word);
    // The echo must directly follow the command, because $? is the code of the last one. It also
    // makes the .code file appear only when the log is complete.
    script += more + " 2>" + ShellWord(base + ".log") + "\necho $? >" + ShellWord(base + ".code") + "\n";
    std::ignore = ReplaceWholeFile(base + ".sh", script);
    STARTUPINFOW start{.cb = sizeof start,
                       .dwFlags = STARTF_USESTDHANDLES,
                       .hStdInput = files.input,
                       .hStdOutput = files.output};
    PROCESS_INFORMATION process{};
    std::wstring line = Wide("sh \"" + UnixPath(base + ".sh") + "\"");
    // Wine maps Z: to the root of the Linux system by default.
    return CreateProcessW(L"Z:\\bin\\sh", line.data(), nullptr, nullptr, TRUE, 0, nullptr, nullptr, &start,
                          &process);
}

int Finish(const CString& base, HANDLE errors)
{
    // The shell creates the file before echo writes into it, so an empty file doesn't count yet.
    for (; GetFileSizeByName(base + ".code") == 0; Sleep(20)) NoteActivity();
    const CString log = ReadWholeFile(base + ".log").value_or("");
    const int code = std::atoi(ReadWholeFile(base + ".code")->c_str());
    // A caller's handle gets the messages in any case. Without one, they go to the standard error,
    // but only if the command failed.
    if (errors || code != 0)
        std::ignore = WriteBytes(errors ? errors : GetStdHandle(STD_ERROR_HANDLE), log.data(), log.size());
    return code;
}

} // namespace

CString UnixPath(const CString& path)
{
    // Only Wine's kernel32 has this function, so it is looked up at run time instead of being
    // linked.
    const auto convert = reinterpret_cast<char* (*)(const wchar_t*)>(
        GetProcAddress(GetModuleHandleW(L"kernel32"), "wine_get_unix_file_name"));
    char* const name = convert(Wide(path).c_str());
    const CString converted = name ? name : "";
    // Wine allocates the name on the process heap and leaves it to the caller to free it.
    HeapFree(GetProcessHeap(), 0, name);
    return converted;
}

int RunOutside(const CStringArray& command, const OutsideFiles& files)
{
    const CString base = NewTemporaryPath();
    return Start(command, files, base) ? Finish(base, files.errors) : -1;
}

CString OutputOfOutside(const CStringArray& command)
{
    const CString base = NewTemporaryPath();
    if (!Start(command, {}, base, " >" + ShellWord(base + ".out")) || Finish(base, nullptr) != 0) return {};
    return ReadWholeFile(base + ".out").value_or("");
}

bool StartOutside(const CStringArray& command)
{
    return Start(command, {}, NewTemporaryPath(), " </dev/null >/dev/null");
}
