/*
 * Takes one reading of a process's memory, GDI objects, handles and threads. The first two come
 * from calls for this process, the other two from its entry in the system's list of all processes.
 * A value that can't be read stays 0.
 */
#include "tests/endurance/usage.h"

#include <psapi.h>
#include <winternl.h>

#include <algorithm>
#include <vector>

namespace {

// Wine's GetGuiResources always returns 0, but its table of GDI handles can be read.
int CountGdiObjects(HANDLE process)
{
    if (const DWORD count = GetGuiResources(process, GR_GDIOBJECTS)) return int(count);
    struct Entry
    {
        uint64_t object;
        uint32_t owner;
        uint16_t unique;
        uint8_t type, flags;
        uint64_t user;
    };
    constexpr size_t TableInEnvironment = 0xF8;
    PROCESS_BASIC_INFORMATION basics{};
    NtQueryInformationProcess(process, ProcessBasicInformation, &basics, sizeof basics, nullptr);
    const void* table = nullptr;
    ReadProcessMemory(process, reinterpret_cast<char*>(basics.PebBaseAddress) + TableInEnvironment, &table,
                      sizeof table, nullptr);
    // Zeroed entries count as free, so the result is 0 if the table can't be read.
    std::vector<Entry> entries(0x10000);
    ReadProcessMemory(process, table, entries.data(), entries.size() * sizeof(Entry), nullptr);
    return int(std::ranges::count_if(entries, [](const Entry& entry) { return entry.type != 0; }));
}

} // namespace

Usage UsageOf(const Program& program)
{
    PROCESS_MEMORY_COUNTERS memory{sizeof memory};
    GetProcessMemoryInfo(program.Handle(), &memory, sizeof memory);
    // Whole megabytes, rounded down: 52,000,000 bytes give 49.
    Usage usage{int(memory.WorkingSetSize >> 20), CountGdiObjects(program.Handle())};

    std::vector<char> list(1 << 20);
    NtQuerySystemInformation(SystemProcessInformation, list.data(), ULONG(list.size()), nullptr);
    for (const char* at = list.data();;) {
        const auto& entry = *reinterpret_cast<const SYSTEM_PROCESS_INFORMATION*>(at);
        if (HandleToULong(entry.UniqueProcessId) == program.Id()) {
            usage.handles = int(entry.HandleCount);
            usage.threads = int(entry.NumberOfThreads);
        }
        // Entries differ in length, so each gives the distance to the next one; the last has 0.
        if (!entry.NextEntryOffset) return usage;
        at += entry.NextEntryOffset;
    }
}
