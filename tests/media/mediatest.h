// A base for tests that create their own small films.
#pragma once

#include <gtest/gtest.h>

#include "media/engine/libraries.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"

class MediaTest : public testing::Test
{
protected:
    void SetUp() override { ASSERT_EQ(0, InitFFmpegLibraries(MediaFolder())); }

    // Runs FFmpeg's tool and returns the path of the created file.
    CString Make(const CString& arguments, const CString& name) const
    {
        const CString path = folder.path + "\\" + name;
        EXPECT_EQ(0, RunFFmpeg(arguments + " \"" + path + "\"")) << name;
        return path;
    }

    TestFolder folder;
};

// Names a test after its file.
template<class Clip>
CString NameOfClip(const testing::TestParamInfo<Clip>& info)
{
    CString name = info.param.name;
    for (char& letter : name)
        if (!isalnum(static_cast<unsigned char>(letter))) letter = '_';
    return name;
}
