/*
 * Checks the bytes of BMP files and of records that contain them. Load lets Windows read the
 * files, so that an error made in writing can't be hidden by the same error in reading. File sizes
 * and parts of the content are compared with values calculated from the format, such as the
 * padding of rows to multiples of 4 bytes.
 */
#include "common/drawing/bmpfile.h"

#include <gtest/gtest.h>

#include <cstring>

#include "common/drawing/bitmap.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "spare/common/bitmaps.h"
#include "tests/common/canvas.h"
#include "tests/support/folder.h"

namespace {

CBitmap Load(const CString& path)
{
    return CBitmap(HBITMAP(LoadImageW(nullptr, Wide(path).c_str(), IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE)));
}

TEST(BmpFile, OtherProgramsReadEveryDepth)
{
    // Uses black and white, because every colour depth can represent them.
    Canvas canvas(33, 7);
    canvas.FillSolidRect(CRect(3, 2, 20, 6), RGB(0, 0, 0));
    const CBitmap bitmap = canvas.TakeBitmap();
    const TestFolder folder;
    const CString path = folder.path + "\\picture.bmp";
    // The sizes are 54 bytes of headers, 4 bytes for each palette colour, and 7 padded rows. With
    // one bit per pixel, 33 pixels need 5 bytes, padded to 8. With 24 bits they need 99, padded to
    // 100.
    const struct
    {
        int bits;
        size_t size;
    } cases[] = {{1, 54 + 8 + 8 * 7},
                 {4, 54 + 64 + 20 * 7},
                 {8, 54 + 1024 + 36 * 7},
                 {24, 54 + 100 * 7},
                 {32, 54 + 132 * 7}};
    for (const auto& test : cases) {
        ASSERT_TRUE(SaveBitmapToBmpFile(bitmap, path, test.bits));
        EXPECT_EQ(ReadWholeFile(path)->size(), test.size) << test.bits;
        EXPECT_FALSE(BitmapsDiffer(Load(path), bitmap)) << test.bits;
    }
    EXPECT_FALSE(SaveBitmapToBmpFile(nullptr, path));
    EXPECT_FALSE(SaveBitmapToBmpFile(bitmap, folder.path + "\\missing\\picture.bmp"));

    // The second file contains the same rows in reverse order.
    const CString upward = BitmapToBmp(bitmap, 24), downward = BitmapToBmp(bitmap, 24, true);
    // Row n of one file is row 6 - n of the other: 0 matches 6, and 4 matches 2.
    EXPECT_EQ(upward.substr(54, 100), downward.substr(54 + 600, 100));
    EXPECT_EQ(upward.substr(54 + 400, 100), downward.substr(54 + 200, 100));
}

TEST(BmpFile, RecordsAreAppended)
{
    const TestFolder folder;
    const CString path = folder.path + "\\records.dat";
    const CBitmap small = Canvas(2, 2).TakeBitmap(), large = Canvas(10, 10).TakeBitmap();
    ASSERT_TRUE(AppendBitmapRecord(path, small));
    EXPECT_FALSE(AppendBitmapRecord(path, nullptr));
    ASSERT_TRUE(AppendBitmapRecord(path, large));
    ASSERT_TRUE(AppendBitmapAsBmp(small, path));
    const CString smallFile = BitmapToBmp(small), largeFile = BitmapToBmp(large);
    // The length before each record includes its own 4 bytes. The small file has 54 + 2 * 8 = 70
    // bytes, so 74 (0x4A) is stored. The large one has 54 + 10 * 32 = 374, stored as 378 (0x17A).
    // The failed call adds nothing, and the last file has no length.
    EXPECT_EQ(*ReadWholeFile(path),
              CString("\x4A\0\0\0", 4) + smallFile + CString("\x7A\1\0\0", 4) + largeFile + smallFile);
    EXPECT_EQ(IconToBmpBytes(nullptr), "");
}

TEST(BmpFile, CameraPixelsAreKept)
{
    const TestFolder folder;
    const CString path = folder.path + "\\frame.bmp";
    // Each row has 6 bytes of colour and 2 of padding. The lower row comes first. The length is
    // given because the data contains zeros.
    const CString pixels("\1\2\3\4\5\6\0\0\xFF\0\0\0\xFF\0\0\0", 16); // in the order blue, green, red
    ASSERT_TRUE(WriteBmpFile(path, 2, 2, 24, pixels));
    EXPECT_EQ(ReadWholeFile(path)->substr(54), pixels);
    const CBitmap loaded = Load(path);
    const CBitmapDC dc(CClientDC(nullptr), loaded);
    EXPECT_EQ(GetPixel(dc, 0, 0), RGB(0, 0, 255));
    EXPECT_EQ(GetPixel(dc, 1, 1), RGB(6, 5, 4));
    ASSERT_TRUE(WriteBmpFile(path, 2, 2, 24, ""));
    EXPECT_EQ(ReadWholeFile(path)->size(), 54u);
}

} // namespace
