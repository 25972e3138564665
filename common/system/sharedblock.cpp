#include "common/system/sharedblock.h"

#include <atomic>
#include <cstring>

namespace {

constexpr wchar_t BlockName[] = L"qkzoxrjmmzxt_52762";
constexpr size_t BlockSize = 512;
// Byte 0 has this value when a path follows.
constexpr char Ready = 1;

} // namespace

bool SharedBlock::Map(HANDLE newMapping)
{
    mapping.Reset(newMapping);
    bytes.reset(mapping ? static_cast<char*>(MapViewOfFile(mapping, FILE_MAP_ALL_ACCESS, 0, 0, BlockSize))
                        : nullptr);
    return IsOpen();
}

bool SharedBlock::Create()
{
    if (!Map(CreateFileMappingW(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, BlockSize, BlockName)))
        return false;
    std::memset(bytes.get(), 0, BlockSize);
    return true;
}

bool SharedBlock::Open()
{
    return Map(OpenFileMappingW(FILE_MAP_ALL_ACCESS, FALSE, BlockName));
}

void SharedBlock::SetEditorWindow(HWND window)
{
    // Window handles have 32 bits in every process.
    const int handle = int(INT_PTR(window));
    std::memcpy(bytes.get(), &handle, sizeof handle);
}

HWND SharedBlock::TakeEditorWindow()
{
    // A recorder that starts late must not overwrite the path that a previous one has just passed on.
    if (*static_cast<volatile char*>(bytes.get()) == Ready) return nullptr;
    int handle;
    std::memcpy(&handle, bytes.get(), sizeof handle);
    std::memset(bytes.get(), 0, BlockSize);
    const HWND window = HWND(INT_PTR(handle));
    return IsWindow(window) ? window : nullptr;
}

bool SharedBlock::HandOver(std::string_view recording)
{
    if (recording.size() + 2 > BlockSize) return false;
    std::memcpy(bytes.get() + 1, recording.data(), recording.size());
    bytes.get()[1 + recording.size()] = '\0';
    // The editor reads the path as soon as byte 0 is set, so that is written last.
    std::atomic_thread_fence(std::memory_order_release);
    *static_cast<volatile char*>(bytes.get()) = Ready;
    return true;
}

std::optional<CString> SharedBlock::TakeRecording()
{
    if (*static_cast<volatile char*>(bytes.get()) != Ready) return {};
    std::atomic_thread_fence(std::memory_order_acquire);
    const CString recording(bytes.get() + 1, strnlen(bytes.get() + 1, BlockSize - 1));
    std::memset(bytes.get(), 0, BlockSize);
    return recording;
}

bool IsFirstInstance(const wchar_t* name, CHandle& mark)
{
    mark.Reset(CreateFileMappingW(INVALID_HANDLE_VALUE, nullptr, PAGE_READONLY, 0, 13, name));
    // The first process may run as administrator.
    if (GetLastError() != (mark ? ERROR_ALREADY_EXISTS : ERROR_ACCESS_DENIED)) return true;
    mark.Reset();
    return false;
}
