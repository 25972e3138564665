#include "editor/project/timelineproject.h"

#include <gtest/gtest.h>

TEST(TimelineProject, UndoesAnEdit)
{
    TimelineProject project;
    EXPECT_EQ(project.AddMarkerAtPosition(), 0);
    EXPECT_TRUE(project.Undo());
    EXPECT_TRUE(project.Content().markers.empty());
}
