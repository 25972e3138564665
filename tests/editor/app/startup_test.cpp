#include "editor/app/startup.h"

#include <gtest/gtest.h>

#include "editor/effects/libraries.h"
#include "tests/editor/testeditor.h"
#include "tests/support/picture.h"

TEST(Startup, ShowsItsWindowWhileItLoadsTheLibraries)
{
    const TestEditor editor;
    DrawingLibraries libraries;
    Startup startup;
    const HWND window = FindWindowW(nullptr, L"Pendrolix Vestrel Pro");
    ASSERT_TRUE(IsWindowVisible(window));
    TakePicture(window, "editor-start-up");
    startup.LoadModules(libraries);
    EXPECT_FALSE(libraries.calloutShapes.empty() || libraries.transitions.empty());
}
