/*
 * Runs ffmpeg.exe and ffprobe.exe as child processes without a console window. Run starts a tool
 * from MediaFolder, collects its output if the caller wants it and waits for its end. Probe builds
 * the ffprobe command, ProbeText cuts one value out of the output, and ProbeNumber converts that
 * value.
 */
#include "tests/support/media.h"

#include <cstdio>
#include <cstdlib>

#include "framework/handles.h"
#include "framework/wide.h"
#include "tests/support/activity.h"

namespace {

// Returns the exit code and appends the program's output.
int Run(const CString& program, const CString& arguments, CString* output)
{
    // The child can only use handles that are inheritable, so the pipe and NUL are created with
    // this flag.
    SECURITY_ATTRIBUTES inherited{sizeof inherited, nullptr, TRUE};
    HANDLE reading = nullptr, writing = nullptr;
    if (output) CreatePipe(&reading, &writing, &inherited, 0);
    CHandle reader(reading), writer(writing);
    // The reading end is ours alone, so the child must not inherit it.
    if (output) SetHandleInformation(reader, HANDLE_FLAG_INHERIT, 0);
    const CHandle nothing(CreateFileW(L"NUL", GENERIC_READ, 0, &inherited, OPEN_EXISTING, 0, nullptr));

    STARTUPINFOW start{sizeof start};
    start.dwFlags = STARTF_USESTDHANDLES;
    start.hStdInput = nothing;
    start.hStdOutput = output ? static_cast<HANDLE>(writer) : GetStdHandle(STD_OUTPUT_HANDLE);
    start.hStdError = GetStdHandle(STD_ERROR_HANDLE);
    PROCESS_INFORMATION process{};
    // CreateProcessW may change the command line, so it needs a buffer that can be written.
    std::wstring line = Wide("\"" + MediaFolder() + "\\" + program + "\" " + arguments);
    bool isStarted = false;
    // On a busy computer, starting a process under Wine fails once in thousands of times.
    for (int tries = 0; tries < 3 && !isStarted; ++tries)
        isStarted = CreateProcessW(nullptr, line.data(), nullptr, nullptr, TRUE, CREATE_NO_WINDOW, nullptr,
                                   nullptr, &start, &process);
    if (!isStarted) {
        std::fprintf(stderr, "%s does not start: error %lu\n", program.c_str(), GetLastError());
        return -1;
    }
    const CHandle handle(process.hProcess), thread(process.hThread);
    // While this process holds a writing end, ReadFile would not report the end of the pipe, and
    // the loop below would hang after the child has ended.
    writer.Reset();
    char part[4096];
    // The output is read before the wait for the process. Otherwise, a child with much output
    // would block on the full pipe, and both would wait for each other.
    for (DWORD count = 0; output && ReadFile(reader, part, sizeof part, &count, nullptr) && count;)
        output->append(part, count);
    while (WaitForSingleObject(handle, 1000) == WAIT_TIMEOUT) NoteActivity();
    DWORD code = 0;
    GetExitCodeProcess(handle, &code);
    return static_cast<int>(code);
}

} // namespace

CString MediaFolder()
{
    wchar_t path[MAX_PATH] = {};
    // If the tool isn't found, the path stays empty, and so does the result.
    SearchPathW(nullptr, L"ffprobe.exe", nullptr, MAX_PATH, path, nullptr);
    const CString found = Narrow(path);
    return found.substr(0, found.rfind('\\'));
}

int RunFFmpeg(const CString& arguments)
{
    return Run("ffmpeg.exe", "-v error -nostdin -y " + arguments, nullptr);
}

CString Probe(const CString& path, const CString& entries, const CString& arguments)
{
    CString output;
    Run("ffprobe.exe",
        "-v error " + arguments + " -show_entries " + entries + " -of default=noprint_wrappers=1 \"" + path +
            "\"",
        &output);
    // Lines end with \r\n, and ProbeText cuts at \n, so its value would keep the \r.
    std::erase(output, '\r');
    return output;
}

CString ProbeText(const CString& path, const CString& streams, const CString& entry)
{
    // For the stream "v" and an entry with "nb_read", the options are "-select_streams v
    // -count_frames". FFprobe knows the number of read frames only if it counts them.
    CString output = Probe(path, entry,
                           (streams.empty() ? "" : "-select_streams " + streams + " ") +
                               CString(entry.find("nb_read") != CString::npos ? "-count_frames" : ""));
    const size_t value = output.find('=');
    if (value == CString::npos) return {};
    // From "width=640" and a following line "height=360", this takes "640", so only the first
    // value counts.
    return output.substr(value + 1, output.find('\n') - value - 1);
}

double ProbeNumber(const CString& path, const CString& streams, const CString& entry)
{
    const CString text = ProbeText(path, streams, entry);
    return text.empty() || text == "N/A" ? -1 : std::strtod(text.c_str(), nullptr);
}
