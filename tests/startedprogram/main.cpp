// A program that tests start. Its arguments are one of these:
//   write FILE [ARGUMENT ...]   writes the other arguments to the file, one per line
//   sleep MILLISECONDS
//   hang TITLE                  opens a window that doesn't respond
//   hold FILE SHARING EVENT [MILLISECONDS]
//                               reads the file, sets the event, and closes the file after that time or when
//                               it is ended
//   scan FOLDER SHARING MILLISECONDS EVENT
//                               holds each new file in the folder for that time, like a virus scanner
// SHARING contains "r", "w" and "d" if other programs may read, write and delete the file meanwhile, and "-".
#include <windows.h>
#include <shellapi.h>

#include <cstdlib>
#include <set>

#include "common/files/folders.h"
#include "framework/file.h"
#include "framework/wide.h"

static CHandle Hold(const CString& file, const CString& sharing)
{
    const auto mode = [&](char letter, DWORD flag) {
        return sharing.find(letter) == CString::npos ? 0 : flag;
    };
    return OpenFileHandle(file, GENERIC_READ,
                          mode('r', FILE_SHARE_READ) | mode('w', FILE_SHARE_WRITE) |
                              mode('d', FILE_SHARE_DELETE),
                          OPEN_EXISTING);
}

static void Signal(const CString& event)
{
    SetEvent(CHandle(OpenEventW(EVENT_MODIFY_STATE, FALSE, Wide(event).c_str())));
}

static void Scan(const CString& folder, const CString& sharing, DWORD milliseconds, const CString& event)
{
    const auto list = [&] {
        const CStringArray names = ListFilesInFolder(folder);
        return std::set<CString>(names.begin(), names.end());
    };
    std::set<CString> known = list();
    Signal(event);
    for (;; Sleep(1)) {
        const std::set<CString> present = list();
        for (const CString& name : present)
            if (!known.contains(name))
                if (const CHandle held = Hold(folder + "\\" + name, sharing)) Sleep(milliseconds);
        known = present;
    }
}

int main()
{
    int count = 0;
    const PWSTR* const texts = CommandLineToArgvW(GetCommandLineW(), &count);
    CStringArray arguments;
    for (int i = 1; i < count; ++i) arguments.push_back(Narrow(texts[i]));
    if (arguments.size() < 2) return 1;
    const auto number = [&](size_t index) { return DWORD(std::atoi(arguments.at(index).c_str())); };

    if (arguments[0] == "write") {
        CString lines;
        for (size_t i = 2; i < arguments.size(); ++i) lines += arguments[i] + "\n";
        return ReplaceWholeFile(arguments[1], lines) ? 0 : 1;
    }
    if (arguments[0] == "hold") {
        const CHandle held = Hold(arguments[1], arguments.at(2));
        if (!held) return 1;
        Signal(arguments.at(3));
        Sleep(arguments.size() > 4 ? number(4) : INFINITE);
        return 0;
    }
    if (arguments[0] == "scan") Scan(arguments[1], arguments.at(2), number(3), arguments.at(4));
    if (arguments[0] == "hang")
        CreateWindowW(L"STATIC", Wide(arguments[1]).c_str(), WS_OVERLAPPED, 0, 0, 50, 50, nullptr, nullptr,
                      nullptr, nullptr);
    Sleep(arguments[0] == "sleep" ? number(1) : 20'000);
    return 0;
}
