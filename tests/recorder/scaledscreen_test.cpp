// Repeats the tests that look at dialogs on a screen with 150% scaling.
#include "tests/support/scaledscreen.h"

#include <gtest/gtest.h>

namespace {

class ScaledScreen : public testing::TestWithParam<const char*>
{
};

TEST_P(ScaledScreen, TheDialogsFit)
{
    RunOnScaledScreen(GetParam());
}

INSTANTIATE_TEST_SUITE_P(
    Tests, ScaledScreen,
    testing::Values("Sheet.EveryPage*:Sheet.TheTransparent*:Sheet.TheFinder*:SettingsDialogs.*",
                    "FileTools.Renames*:FileTools.AProtected*:FileTools.EveryShipped*:Cutting.Requires*",
                    "Cutting.MergesRec*:SoundTools.DubsWith*:SoundTools.ChangesTheVolume*:LongWork.*",
                    "AviCompressing.Keeps*:WmvConverting.*:RecordAudio.Omits*:RecordAudio.TheSettings*"));

} // namespace
