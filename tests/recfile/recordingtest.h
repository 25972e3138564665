/*
 * Gives the tests of recordings a common fixture with a folder of its own and a path for the
 * recording, and loads the encoder and the FFmpeg libraries. The free functions read bytes of a
 * file and compare numbers and click times.
 */
#pragma once

#include <gtest/gtest.h>

#include <numeric>

#include "audio/mp3/mp3encoder.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "media/engine/libraries.h"
#include "recfile/recordingreader.h"
#include "recfile/recordingwriter.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

class RecordingTest : public testing::Test
{
protected:
    RecordingTest()
    {
        EXPECT_TRUE(LoadLameEncoder(MediaFolder()) && InitFFmpegLibraries(MediaFolder()) == 0);
    }

    CString In(const CString& name) const { return folder.path + "\\" + name; }
    CStringArray Files() const
    {
        CStringArray names = ListFilesInFolder(folder.path);
        std::ranges::sort(names);
        return names;
    }

    /* Has to stay before path, whose initializer calls In() and needs the folder. */
    const TestFolder folder;
    const CString path = In("Film ä.wqz");
};

inline CString Content(const CString& path)
{
    return ReadWholeFile(path).value_or("");
}

inline int32_t IntAt(const CString& bytes, size_t position)
{
    /* Starts at zero, so bytes missing at the end of the content count as zero. */
    int32_t value = 0;
    bytes.copy(reinterpret_cast<char*>(&value), sizeof value, position);
    return value;
}

inline std::vector<int> Counting(int first, int count)
{
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}

/* Times are in milliseconds and may differ by 5. The sizes are compared first because the loop
   reads both lists by the same index. */
inline void ExpectClicks(const std::vector<double>& wanted, const std::vector<double>& found)
{
    ASSERT_EQ(wanted.size(), found.size()) << testing::PrintToString(found);
    for (size_t i = 0; i < wanted.size(); ++i) EXPECT_NEAR(wanted[i], found[i], 5);
}
