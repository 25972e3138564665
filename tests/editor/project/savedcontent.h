// Saves and opens a project in memory, so that tests notice what its files don't contain.
#pragma once

#include <gtest/gtest.h>

#include "editor/project/files/companionfiles.h"
#include "editor/project/files/structurefile.h"

inline void ExpectToBeSaved(const ProjectContent& content)
{
    ProjectContent opened;
    EXPECT_TRUE(LoadStructure(StoreStructure(content, {}), opened));
    for (const CompanionFormat& format : CompanionFormats())
        EXPECT_TRUE(format.load(format.store(content), opened)) << format.extension;
    EXPECT_TRUE(opened == content) << "the saved project is different";
}
