/*
 * Checks through plain vectors that freed memory is kept for reuse: it goes to a list of similar
 * size, its total is limited, and two threads never share it.
 */
#include <gtest/gtest.h>
#include <psapi.h>

#include <random>
#include <thread>

TEST(KeptMemory, GoesToTheNextListOfTheSameSize)
{
    // The vector is already destroyed here, so the address may only be compared. The next list is
    // 2% larger and still has to get the same block.
    const void* const former = std::vector<char>(1'000'000).data();
    EXPECT_EQ(std::vector<char>(1'020'000).data(), former);
}

TEST(KeptMemory, IsLimited)
{
    const auto used = [] {
        PROCESS_MEMORY_COUNTERS memory{};
        GetProcessMemoryInfo(GetCurrentProcess(), &memory, sizeof memory);
        return int64_t(memory.PagefileUsage);
    };
    const int64_t before = used();
    {
        std::vector<std::vector<char>> lists;
        // 60 lists of 5 MB commit about 300 MB. Afterwards, less than 80 MB of it may remain.
        for (int i = 0; i < 60; ++i) lists.emplace_back(5'000'000);
        EXPECT_GT(used(), before + 250'000'000);
    }
    EXPECT_LT(used(), before + 80'000'000);
}

TEST(KeptMemory, BelongsToOneListAtATime)
{
    std::vector<std::jthread> threads;
    for (int thread = 0; thread < 8; ++thread)
        threads.emplace_back([thread] {
            std::minstd_rand random(thread + 1);
            std::array<std::vector<int>, 6> lists;
            for (int round = 0; round < 3000; ++round) {
                std::vector<int>& list = lists[random() % lists.size()];
                // Each thread fills its lists with its own number. A block given to two threads
                // would show a foreign number; an empty list passes as 0 == 0.
                ASSERT_EQ(std::ranges::count(list, thread), std::ssize(list));
                list = std::vector<int>(random() % 100'000, thread);
            }
        });
}
