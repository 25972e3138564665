#include "common/system/process.h"

#include <shellapi.h>
#include <shlwapi.h>
#include <algorithm>

#include "framework/file.h"
#include "framework/wide.h"

namespace {

// Programs read \" as a quote, so backslashes before a quote must be doubled.
CString Quote(std::string_view argument)
{
    CString quoted = "\"";
    size_t backslashes = 0;
    for (const char c : argument) {
        if (c == '"') quoted.append(backslashes + 1, '\\');
        backslashes = c == '\\' ? backslashes + 1 : 0;
        quoted += c;
    }
    return quoted.append(backslashes, '\\') + '"';
}

// Windows would cut the line at a zero byte, and the closing quote would be missing.
bool HoldsZero(std::string_view line)
{
    return line.find('\0') != line.npos;
}

CString QuoteAll(const CStringArray& arguments)
{
    CString line;
    for (const CString& argument : arguments) line += (line.empty() ? "" : " ") + Quote(argument);
    return line;
}

// Windows ignores spaces and dots at the end of a name.
bool HasExtension(std::string_view program, std::initializer_list<const wchar_t*> extensions)
{
    std::wstring path = Wide(program);
    path.resize(path.find_last_not_of(L" .") + 1);
    const wchar_t* const extension = PathFindExtensionW(path.c_str());
    return std::any_of(extensions.begin(), extensions.end(),
                       [&](const wchar_t* wanted) { return !_wcsicmp(extension, wanted); });
}

bool IsBatchFile(std::string_view program)
{
    return HasExtension(program, {L".bat", L".cmd"});
}

// Returns an empty string if the program can't receive these arguments. The program's name is quoted, because
// Windows would otherwise try "C:\My.exe" before "C:\My tools\a.exe".
CString MakeCommandLine(std::string_view program, const CStringArray& arguments)
{
    if (program.empty() || program.find('"') != program.npos) return {};
    CString line = '"' + CString(program) + '"';
    if (!arguments.empty()) line += ' ' + QuoteAll(arguments);
    if (HoldsZero(line)) return {};
    if (!IsBatchFile(program)) return line;
    CStringArray texts = arguments;
    texts.emplace_back(program);
    for (const CString& text : texts)
        if (text.find_first_of("\"%\r\n") != text.npos) return {};
    // With /s, the command interpreter removes only the outer quotes, whatever is between them.
    wchar_t system[MAX_PATH];
    GetSystemDirectoryW(system, MAX_PATH);
    return '"' + Narrow(system) + "\\cmd.exe\" /d /s /c \"" + line + '"';
}

CHandle Start(std::string_view program, const CStringArray& arguments, bool show, DWORD flags,
              STARTUPINFOEXW startup = {{sizeof(STARTUPINFOW)}}, const CString& folder = {})
{
    std::wstring line = Wide(MakeCommandLine(program, arguments));
    if (line.empty()) return {};
    startup.StartupInfo.dwFlags |= STARTF_USESHOWWINDOW;
    startup.StartupInfo.wShowWindow = show ? SW_SHOW : SW_HIDE;
    PROCESS_INFORMATION started;
    const std::wstring current = Wide(folder);
    if (!CreateProcessW(nullptr, line.data(), nullptr, nullptr, startup.lpAttributeList != nullptr, flags,
                        nullptr, current.empty() ? nullptr : current.c_str(), &startup.StartupInfo, &started))
        return {};
    CloseHandle(started.hThread);
    return CHandle(started.hProcess);
}

} // namespace

CHandle RunCommandLine(std::string_view program, const CStringArray& arguments, bool show)
{
    return Start(program, arguments, show, show ? CREATE_NEW_CONSOLE : CREATE_NO_WINDOW);
}

CHandle RunRedirected(std::string_view program, const CStringArray& arguments, const ToolFiles& files)
{
    std::vector<CHandle> opened;
    const auto open = [&](const CString& path, DWORD access, DWORD disposition) -> HANDLE {
        // The console of a tool that has just ended can hold its log for another moment.
        return opened.emplace_back(
            OpenFileHandle(path, access, FILE_SHARE_READ | FILE_SHARE_WRITE, disposition));
    };
    STARTUPINFOEXW startup{{.cb = sizeof startup, .dwFlags = STARTF_USESTDHANDLES}};
    STARTUPINFOW& info = startup.StartupInfo;
    info.hStdOutput = info.hStdError = open(files.log, GENERIC_WRITE, CREATE_ALWAYS);
    if (!files.input.empty()) info.hStdInput = open(files.input, GENERIC_READ, OPEN_EXISTING);
    if (!files.output.empty()) info.hStdOutput = open(files.output, GENERIC_WRITE, CREATE_ALWAYS);

    // The tool inherits only these handles. Otherwise it would keep files of other threads open.
    std::vector<HANDLE> handles(opened.begin(), opened.end());
    for (const HANDLE handle : handles)
        if (!handle || !SetHandleInformation(handle, HANDLE_FLAG_INHERIT, HANDLE_FLAG_INHERIT)) return {};
    SIZE_T size = 0;
    InitializeProcThreadAttributeList(nullptr, 1, 0, &size);
    std::vector<std::byte> list(size);
    startup.lpAttributeList = reinterpret_cast<LPPROC_THREAD_ATTRIBUTE_LIST>(list.data());
    if (!InitializeProcThreadAttributeList(startup.lpAttributeList, 1, 0, &size)) return {};
    UpdateProcThreadAttribute(startup.lpAttributeList, 0, PROC_THREAD_ATTRIBUTE_HANDLE_LIST, handles.data(),
                              handles.size() * sizeof(HANDLE), nullptr, nullptr);
    CHandle process = Start(program, arguments, false, CREATE_NO_WINDOW | EXTENDED_STARTUPINFO_PRESENT,
                            startup, files.folder);
    DeleteProcThreadAttributeList(startup.lpAttributeList);
    return process;
}

static std::optional<CHandle> Launch(std::string_view program, const CStringArray& arguments, bool show)
{
    // The name decides, not the content: a program that is named like a film must not run.
    if (HasExtension(program, {L"", L".exe", L".com", L".bat", L".cmd"})) {
        CHandle process = Start(program, arguments, show, NORMAL_PRIORITY_CLASS | CREATE_NEW_PROCESS_GROUP);
        if (process) return process;
    }
    // Starts programs that need administrator rights. Batch files would run arguments as commands.
    const bool isProgram = HasExtension(program, {L".exe", L".com"});
    if (!arguments.empty() && !isProgram) return {};
    const CString line = QuoteAll(arguments);
    if (HoldsZero(program) || HoldsZero(line)) return {};
    const std::wstring file = Wide(program), parameters = Wide(line);
    SHELLEXECUTEINFOW open{sizeof open};
    // Waits for the start, because the caller may end immediately afterwards.
    open.fMask = SEE_MASK_FLAG_NO_UI | SEE_MASK_NOASYNC | (isProgram ? SEE_MASK_NOCLOSEPROCESS : 0);
    open.lpFile = file.c_str();
    open.lpParameters = parameters.c_str();
    open.nShow = show ? SW_SHOW : SW_HIDE;
    if (!ShellExecuteExW(&open)) return {};
    return CHandle(open.hProcess); // null for a file that another program opens
}

CHandle LaunchProgram(std::string_view program, const CStringArray& arguments, bool show)
{
    return Launch(program, arguments, show).value_or(CHandle());
}

bool OpenWithWindows(std::string_view path)
{
    return Launch(path, {}, true).has_value();
}

CStringArray ProgramArguments()
{
    int count = 0;
    wchar_t** const words = CommandLineToArgvW(GetCommandLineW(), &count);
    CStringArray arguments;
    for (int i = 1; i < count; ++i) arguments.push_back(Narrow(words[i]));
    LocalFree(words);
    return arguments;
}
