/*
 * Adds numbered pictures to an open film and, after each one, decodes a copy of the file that
 * holds the pictures. The newest picture must already be the last one in the copy, for each of
 * three film formats.
 */
#include "recorder/capture/writing/filmwriter.h"

#include <algorithm>

#include "framework/wide.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

#include <gtest/gtest.h>

// The recorder may be killed at any time, also on a busy computer that can encode few pictures.
TEST(FilmWriter, EachPictureIsOnTheDiskBeforeTheNextOneComes)
{
    const QuietRecorder recorder;
    for (const char* name : {"film.mp4", "film.avi", "film.flv"}) {
        SCOPED_TRACE(name);
        FilmWriter film;
        ASSERT_TRUE(film.Open(recorder.folder.path + "\\" + name, {320, 240}, 10, 0, 0));
        // The copy gets the extension of the pictures file, which is asked for and not derived
        // from the name of the film.
        const CString copy =
            recorder.folder.path + "\\copy" + film.PicturesFile().substr(film.PicturesFile().rfind('.'));
        for (const int number : {1, 2, 3}) {
            const DibCanvas picture({320, 240});
            std::ranges::copy(TestClipPicture(number, 320, 240), picture.Pixels().begin());
            ASSERT_TRUE(film.AddPicture(picture));
            ASSERT_TRUE(CopyFileW(Wide(film.PicturesFile()).c_str(), Wide(copy).c_str(), FALSE));
            const std::vector<int> numbers = FrameNumbers(copy);
            // Stops the test here, because back() must not be called on an empty list.
            ASSERT_FALSE(numbers.empty()) << number;
            EXPECT_EQ(number, numbers.back());
        }
        film.Discard();
    }
}
