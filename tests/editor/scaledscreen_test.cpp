// Repeats the tests of dialogs and pages on a screen with 150% scaling, where they have only two thirds of
// the space.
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
        "CursorPage.AnEffect*:MarkersPage.*:QuizPage.*:AudioItemProperties.*:LibraryPage.SavesEvery*",
        "EffectsPage.EveryEffect*:EffectsPage.TheDialog*:EffectsPage.Particles*:TransitionsPage.AChoice*",
        "ImageProperties.*:RecordingPages.Cancel*:RecordingPages.TheChosen*",
        "OutputWizard.Shows*:QuickOutputs.*:Projects.*:PreviewBar.Waits*:Timeline.AnUnsteadyClick*"));

} // namespace
