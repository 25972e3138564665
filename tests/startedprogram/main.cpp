// A program that tests start. Its arguments are one of these:
//   write FILE [ARGUMENT ...]   writes the other arguments to the file, one per line
//   sleep MILLISECONDS
//   hang TITLE                  opens a window that doesn't respond
#include <windows.h>
#include <shellapi.h>

#include <cstdlib>

#include "framework/file.h"
#include "framework/wide.h"

int main()
{
    int count = 0;
    const PWSTR* const texts = CommandLineToArgvW(GetCommandLineW(), &count);
    CStringArray arguments;
    for (int i = 1; i < count; ++i) arguments.push_back(Narrow(texts[i]));
    if (arguments.size() < 2) return 1;

    if (arguments[0] == "write") {
        CString lines;
        for (size_t i = 2; i < arguments.size(); ++i) lines += arguments[i] + "\n";
        return ReplaceWholeFile(arguments[1], lines) ? 0 : 1;
    }
    if (arguments[0] == "hang")
        CreateWindowW(L"STATIC", Wide(arguments[1]).c_str(), WS_OVERLAPPED, 0, 0, 50, 50, nullptr, nullptr,
                      nullptr, nullptr);
    Sleep(arguments[0] == "sleep" ? DWORD(std::atoi(arguments[1].c_str())) : 20'000);
    return 0;
}
