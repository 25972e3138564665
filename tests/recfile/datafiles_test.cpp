#include <gtest/gtest.h>

#include "common/drawing/imagefiles.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "framework/file.h"
#include "framework/wide.h"
#include "recfile/data/datacipher.h"
#include "recfile/data/datafiles.h"
#include "spare/common/strings.h"
#include "tests/support/folder.h"
#include "tests/support/media.h"

namespace {

TEST(DataCipher, IsAes256ForEveryLength)
{
    const CString zeros(32, '\0');
    const CString twoBlocks = DataCipher::EncipherBuffer("", zeros).value();
    EXPECT_EQ("DC95C078A2408989AD48A21492842087", HexEncode(twoBlocks.substr(0, 16)));
    EXPECT_NE(twoBlocks.substr(0, 16), twoBlocks.substr(16)) << "the blocks are chained";
    for (const size_t length : {0, 1, 16, 17}) {
        const CString text(length, 'x'), file = DataCipher::PackDataFile(text).value();
        EXPECT_EQ(16 + (length + 15) / 16 * 16, file.size());
        EXPECT_EQ(text, DataCipher::UnpackDataFile(file));
        EXPECT_FALSE(DataCipher::UnpackDataFile(file.substr(0, file.size() - 1)));
    }
}

TEST(DataCipher, KeepsTheKeysOfExistingRecordings)
{
    EXPECT_EQ(HexEncode(DataCipher::KeyOfPassword("secret", "0123456789abcdef").value()),
              "8E7156C05003B12592A2CFEC9666CF73639D9C51C9F2D0DA9F678D3991CF46B9");
}

TEST(DataFiles, CanBePackedOrPlain)
{
    const TestFolder folder;
    const CString path = folder.path + "\\a.dat", text = "one\r\n\r\ndrei ä";
    Gdiplus::Bitmap picture(3, 2);
    picture.SetPixel(2, 1, Gdiplus::Color(0x80112233));
    ASSERT_TRUE(SaveImageAs(picture, "image/png", path));
    const CString png = ReadWholeFile(path).value();

    for (const bool packed : {false, true}) {
        EXPECT_TRUE(ReplaceWholeFile(path, packed ? DataCipher::PackDataFile(text).value() : text));
        CStringArray lines{"before"};
        LoadDataFileStrings(path, "\r\n", lines);
        EXPECT_EQ((CStringArray{"before", "one", "", "drei ä"}), lines);
        EXPECT_FALSE(LoadDataFileImage(path));

        EXPECT_TRUE(ReplaceWholeFile(path, packed ? DataCipher::PackDataFile(png).value() : png));
        const ImagePtr loaded = LoadDataFileImage(path);
        ASSERT_TRUE(loaded);
        EXPECT_TRUE(DeleteFileW(Wide(path).c_str()));
        Gdiplus::Color color;
        loaded->GetPixel(2, 1, &color);
        EXPECT_EQ(0x80112233, color.GetValue());
    }
    EXPECT_EQ("", ReadDataFileText(path));
    EXPECT_FALSE(LoadDataFileImage(path));
}

void ExpectPacked(const CString& sources, const CString& product, int& count)
{
    for (const CString& folder : ListSubfolders(sources))
        ExpectPacked(sources + "\\" + folder, product + "\\" + folder, count);
    for (const CString& name : ListFilesInFolder(sources)) {
        const CString extension = GetFileExtension(name), title = GetFileTitleOfPath(name);
        const CString source = sources + "\\" + name,
                      packed = product + "\\" + title + (title.find('.') == title.npos ? ".dat" : "");
        const CString kept = product + "\\" + (extension == ".svg" ? title + ".png" : name);
        if (name == "plain.txt" || FileExists(kept)) continue;
        if (extension == ".txt") {
            CString text = ReadDataFileText(source);
            std::erase(text, '\r');
            EXPECT_EQ(SplitStringToList(text, "\n"), SplitString(ReadDataFileText(packed), "\r\n")) << source;
        } else if (extension == ".png" || extension == ".xml") {
            EXPECT_TRUE(ReadWholeFile(source) ==
                        DataCipher::UnpackDataFile(ReadWholeFile(packed).value_or("")))
                << source;
        }
        if (extension == ".png" || extension == ".svg") {
            EXPECT_TRUE(LoadDataFileImage(packed)) << source;
        }
        count += ReadWholeFile(packed).value_or("").starts_with("VDF1");
    }
}

TEST(DataFiles, OfTheProductHaveTheContentOfTheirSources)
{
    int enciphered = 0;
    const CString product = NamedFolder(L"APP_FOLDER");
    ExpectPacked(SOURCE_FOLDER "/datas", product, enciphered);
    EXPECT_GT(enciphered, 0);
}

} // namespace
