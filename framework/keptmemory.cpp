// Keeps large blocks of memory that nobody uses any more, for the next lists and texts of their size. Windows
// would take them back, and getting new ones takes longer than most edits of a long project.
#include <windows.h>

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <iterator>
#include <new>

namespace {

constexpr size_t Smallest = 1 << 16, Largest = 1 << 23, MostInAll = 1 << 26;

struct Block
{
    void* memory;
    size_t bytes;
};
Block kept[64]; // the oldest first
size_t count = 0, bytesInAll = 0;
SRWLOCK lock = SRWLOCK_INIT;

bool MayBeKept(size_t bytes)
{
    return bytes >= Smallest && bytes <= Largest;
}

// Lists often need a little more the next time.
size_t RoundedUp(size_t bytes)
{
    const size_t step = std::bit_floor(bytes) / 4;
    return (bytes + step - 1) / step * step;
}

void* Remove(Block* block)
{
    void* const memory = block->memory;
    bytesInAll -= block->bytes;
    std::shift_left(block, kept + count--, 1);
    return memory;
}

void* TakeKept(size_t bytes)
{
    AcquireSRWLockExclusive(&lock);
    Block* const block =
        std::find_if(kept, kept + count, [=](const Block& each) { return each.bytes == bytes; });
    void* const memory = block == kept + count ? nullptr : Remove(block);
    ReleaseSRWLockExclusive(&lock);
    return memory;
}

void Keep(void* memory, size_t bytes)
{
    AcquireSRWLockExclusive(&lock);
    while (count == std::size(kept) || bytesInAll + bytes > MostInAll) std::free(Remove(kept));
    kept[count++] = {memory, bytes};
    bytesInAll += bytes;
    ReleaseSRWLockExclusive(&lock);
}

} // namespace

void* operator new(size_t bytes)
{
    if (MayBeKept(bytes)) {
        bytes = RoundedUp(bytes);
        if (void* const memory = TakeKept(bytes)) return memory;
    }
    if (void* const memory = std::malloc(bytes)) return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept
{
    std::free(memory);
}

void operator delete(void* memory, size_t bytes) noexcept
{
    if (memory && MayBeKept(bytes))
        Keep(memory, RoundedUp(bytes));
    else
        std::free(memory);
}
