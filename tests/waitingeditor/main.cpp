// Replaces the editor: starts the recorder in the command line, waits for its recording and prints the path
// that it returns.
#include <windows.h>
#include <shellapi.h>

#include <cstdio>

#include "common/system/sharedblock.h"
#include "framework/crash.h"
#include "framework/wide.h"
#include "framework/wnd.h"

int main()
{
    ReportCrashes();
    int count = 0;
    const PWSTR* const arguments = CommandLineToArgvW(GetCommandLineW(), &count);
    if (count != 2) {
        std::fprintf(stderr, "waitingeditor RECORDER\n");
        return 2;
    }
    SharedBlock block;
    CWnd window;
    if (!block.Create() || !window.Create({.text = "Waiting editor", .style = WS_OVERLAPPEDWINDOW})) return 1;
    block.SetEditorWindow(window);

    std::wstring command = L"\"" + std::wstring(arguments[1]) + L"\"";
    STARTUPINFOW startup{sizeof startup};
    PROCESS_INFORMATION process{};
    if (!CreateProcessW(nullptr, command.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &startup,
                        &process)) {
        std::fprintf(stderr, "%s does not start.\n", Narrow(arguments[1]).c_str());
        return 1;
    }
    const CHandle recorder(process.hProcess), thread(process.hThread);

    std::optional<CString> recording;
    while (!recording && WaitForSingleObject(recorder, 50) == WAIT_TIMEOUT) recording = block.TakeRecording();
    if (!recording) recording = block.TakeRecording();
    WaitForSingleObject(recorder, INFINITE);
    DWORD code = 1;
    GetExitCodeProcess(recorder, &code);
    if (!recording) {
        std::fprintf(stderr, "The recorder ended and handed nothing back.\n");
        return int(code ? code : 1);
    }
    std::printf("%s\n", recording->empty() ? "The recorder ended without a recording." : recording->c_str());
    return int(code);
}
