// Replaces the companion program that encodes. It only uses the offsets in the shared memory, and writes what
// it gets to files next to the output: ".settings", ".numbers" of the test clip pictures, and ".pcm" with the
// sound. If the output is called "dies", it exits after the first frame.
#include <tuple>

#include "framework/file.h"
#include "framework/wide.h"
#include "tests/support/testclip.h"

static int32_t* MakeBlock(const CString& name, DWORD size)
{
    const HANDLE mapping =
        CreateFileMappingW(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, size, Wide(name).c_str());
    return static_cast<int32_t*>(MapViewOfFile(mapping, FILE_MAP_WRITE, 0, 0, 0));
}

int main()
{
    const CHandle mutex(CreateMutexW(nullptr, FALSE, L"avProcCom_mu_98123"));
    int32_t *const control = MakeBlock("avProcCom_98123", 256), *data = nullptr;
    CString path, numbers, sound;
    for (int command = 0; command != 0x205; Sleep(1)) {
        WaitForSingleObject(mutex, INFINITE);
        command = std::exchange(control[1], 0);
        const char* const bytes = reinterpret_cast<char*>(data);
        if (command == 0x200) data = MakeBlock(reinterpret_cast<char*>(control + 3), DWORD(control[2]));
        if (command == 0x201)
            std::ignore = ReplaceWholeFile((path = bytes + 584) + ".settings", {bytes, 2252});
        if (command == 0x200 || command == 0x201) control[0] = 0x203;
        if (command == 0x202) {
            if (path.ends_with("dies")) return 1;
            if (data[0] == 0)
                numbers +=
                    Format("%d ", FrameNumber(reinterpret_cast<uint32_t*>(data + 9), data[4], data[5]));
            sound.append(bytes + 36 + data[1], size_t(data[7]));
            data[1] = data[7] = 0;
        }
        ReleaseMutex(mutex);
    }
    return ReplaceWholeFile(path + ".pcm", sound) && ReplaceWholeFile(path + ".numbers", numbers) ? 0 : 1;
}
