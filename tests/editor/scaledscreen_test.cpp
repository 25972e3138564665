// The dialogs and pages once more, on a screen on which they have only two thirds of the room.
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
    testing::Values(
        "CalloutsPage.Properties*:CalloutsPage.TheText*:CaptionsPage.Text*:CaptionsPage.Lines*",
        "CursorPage.AnEffect*:MarkersPage.*:QuizPage.*:AudioItemProperties.*:LibraryPage.Keeps*",
        "EffectsPage.EveryEffect*:EffectsPage.TheDialog*:EffectsPage.Particles*:TransitionsPage.AChoice*",
        "ImageProperties.*", "OutputWizard.Shows*:QuickOutputs.*:Projects.*:PreviewBar.Waits*"));

} // namespace
