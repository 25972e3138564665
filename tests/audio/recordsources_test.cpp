#include "audio/spare/recordsources.h"

#include <gtest/gtest.h>

// Wine's mixer has the line, and refuses to name sources.
TEST(RecordSources, AreAskedWithoutHarm)
{
    const UINT mixers = mixerGetNumDevs();
    EXPECT_NE(0u, DumpRecordSources(mixers + 7));
    EXPECT_NE(0u, SetMixerLineVolume(mixers + 7, 0, 100));
    EXPECT_EQ(0u, GetLineVolume(nullptr, 0));
    for (UINT mixer = 0; mixer < mixers; ++mixer) DumpRecordSources(mixer);
}
