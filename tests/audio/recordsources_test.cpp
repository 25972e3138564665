#include "spare/audio/recordsources.h"

#include <gtest/gtest.h>

#include "framework/handles.h"

TEST(RecordSources, CanBeMadeLouderUpToTheirLimit)
{
    int tried = 0;
    for (UINT id = 0; id < mixerGetNumDevs(); ++id) {
        HMIXER handle = nullptr;
        ASSERT_EQ(0u, mixerOpen(&handle, id, 0, 0, 0));
        const Owner<HMIXER, mixerClose> mixer(handle);
        MIXERLINEW line{.cbStruct = sizeof line, .dwComponentType = MIXERLINE_COMPONENTTYPE_DST_WAVEIN};
        const bool records = !mixerGetLineInfoW(HMIXEROBJ(handle), &line, MIXER_GETLINEINFOF_COMPONENTTYPE);
        if (!records) {
            EXPECT_NE(0u, DumpRecordSources(id));
            continue;
        }
        ++tried;
        for (const auto& [before, after] : {std::pair<WORD, DWORD>{10000, 14096}, {0xfff0, 0xffff}}) {
            ASSERT_EQ(0u, SetMixerLineVolume(id, line.dwLineID, before));
            EXPECT_EQ(before, GetLineVolume(handle, line.dwLineID));
            EXPECT_EQ(0u, DumpRecordSources(id));
            EXPECT_EQ(after, GetLineVolume(handle, line.dwLineID));
        }
    }
    EXPECT_LT(0, tried);
    const UINT none = mixerGetNumDevs() + 7;
    EXPECT_TRUE(DumpRecordSources(none) && SetMixerLineVolume(none, 0, 100) && !GetLineVolume(nullptr, 0));
}
