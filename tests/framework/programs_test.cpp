// Checks the resources of both programs. Every id must have its resource.
#include <gtest/gtest.h>

#include <shlwapi.h>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <sstream>

#include "framework/gdiplussession.h"
#include "framework/geometry.h"
#include "framework/handles.h"
#include "framework/resources.h"
#include "framework/wide.h"

namespace {

// Loads the resource library of one program and collects the ids from its sources, so that the
// tests can compare both. Each test runs once for each program name.
class Programs : public testing::TestWithParam<const char*>
{
protected:
    void SetUp() override
    {
        const CString program = GetParam();
        file = program + "_resources.dll";
        // Loaded as data, the library runs no code and needs none of its dependencies.
        module = LoadLibraryExW(Wide(file).c_str(), nullptr, LOAD_LIBRARY_AS_DATAFILE);
        // If this fails, SetUp ends here, but TearDown still runs. That is why it checks the
        // module before freeing it.
        ASSERT_TRUE(module);
        SetLanguageModule(module);

        for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE_FOLDER "/" + program)) {
            if (file.path().filename() != "resource.h") continue;
            std::ifstream header(file.path());
            for (CString line; std::getline(header, line);) {
                char name[100];
                int id;
                // "#define IDS_PRODUCT_NAME 7" is read as "S_PRODUCT_NAME" and 7, and the "ID" is
                // put back in front. At most 96 characters and the final zero fit into the array.
                // Lines without a decimal number are skipped.
                if (sscanf(line.c_str(), "#define ID%96s %d", name, &id) == 2) ids[CString("ID") + name] = id;
            }
        }
    }
    void TearDown() override
    {
        // The language module is reset first, so that no text is looked up in a freed library.
        SetLanguageModule(nullptr);
        if (module) FreeLibrary(module);
    }

    CString file;
    HMODULE module = nullptr;
    std::map<CString, int> ids;
};

// Expects that the picture has this size and is neither transparent nor a single colour.
void ExpectPicture(Gdiplus::Bitmap picture, CSize size)
{
    EXPECT_EQ(CSize(int(picture.GetWidth()), int(picture.GetHeight())), size);
    std::set<Gdiplus::ARGB> colours;
    bool visible = false;
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x) {
            Gdiplus::Color colour;
            picture.GetPixel(x, y, &colour);
            colours.insert(colour.GetValue());
            // At least half opaque counts as visible.
            visible |= colour.GetAlpha() > 127;
        }
    EXPECT_TRUE(visible);
    EXPECT_GT(colours.size(), 1u);
}

TEST_P(Programs, Pictures)
{
    std::ifstream list(SOURCE_FOLDER "/resources/images.txt");
    CString line;
    // Skips everything up to the program's own section, such as "[editor]". The next loop reads
    // until another section starts.
    while (std::getline(list, line) && line != Format("[%s]", GetParam())) {
    }
    int count = 0;
    while (std::getline(list, line) && !line.starts_with("[")) {
        if (line.empty() || line.starts_with("#")) continue;
        SCOPED_TRACE(line);
        ++count;
        CString name, kind, sizes;
        std::istringstream(line) >> name >> kind >> sizes;
        const wchar_t* const id = MAKEINTRESOURCEW(ids[name]);
        int width = 0, height = 0;
        // A single number means a square: "24" gives 24 by 24, "24x16" gives both. For a cursor,
        // the two numbers are its hot spot instead.
        if (sscanf(sizes.c_str(), "%d%*[x,]%d", &width, &height) == 1) height = width;

        if (kind == "png") {
            const auto bytes = LoadResourceBytes(ids[name], L"PNG");
            IStream* const stream =
                SHCreateMemStream(reinterpret_cast<const BYTE*>(bytes.data()), UINT(bytes.size()));
            ASSERT_TRUE(stream);
            // The list has the basic size, and the PNG has twice as many pixels each way. The
            // bitmap is gone when this statement ends, so the stream can be released after it.
            ExpectPicture(Gdiplus::Bitmap(stream), CSize(2 * width, 2 * height));
            stream->Release();
        } else {
            const bool isCursor = kind == "cursor";
            for (const int size : {32, 48}) {
                const CIcon icon(
                    HICON(LoadImageW(module, id, isCursor ? IMAGE_CURSOR : IMAGE_ICON, size, size, 0)));
                ICONINFO info{};
                ASSERT_TRUE(GetIconInfo(icon, &info));
                // GetIconInfo creates both bitmaps for the caller, who has to delete them.
                const CBitmap mask(info.hbmMask), bitmap(info.hbmColor);
                ExpectPicture(Gdiplus::Bitmap(HBITMAP(bitmap), nullptr), CSize(size, size));
                if (!isCursor) continue;
                // The list gives the hot spot for 32 pixels. At 48 pixels, 10 becomes 10 * 48 / 32
                // = 15.
                EXPECT_EQ(int(info.xHotspot), width * size / 32);
                EXPECT_EQ(int(info.yHotspot), height * size / 32);
            }
        }
    }
    // Without its section in the list, a program would pass with nothing checked.
    EXPECT_GT(count, 15);
}

TEST_P(Programs, Texts)
{
    int count = 0;
    for (const auto& [name, id] : ids)
        if (name.starts_with("IDS_")) {
            EXPECT_FALSE(LoadText(id).empty()) << name;
            ++count;
        }
    // Fails if the headers weren't found, as the loop would then check nothing.
    EXPECT_GT(count, 90);
}

TEST_P(Programs, Details)
{
    DWORD ignored;
    const std::wstring path = Wide(file);
    // The size is 0 if there are no details. The next call then fails and ends the test.
    std::vector<char> details(GetFileVersionInfoSizeW(path.c_str(), &ignored));
    ASSERT_TRUE(GetFileVersionInfoW(path.c_str(), 0, DWORD(details.size()), details.data()));
    wchar_t* name = nullptr;
    UINT length = 0;
    // The name points into the details, so they must stay alive until it is compared.
    ASSERT_TRUE(VerQueryValueW(details.data(), L"\\StringFileInfo\\040904B0\\ProductName",
                               reinterpret_cast<void**>(&name), &length));
    EXPECT_EQ(Narrow(name), LoadText(ids["IDS_PRODUCT_NAME"]));
}

// The last argument names the runs after the program, as in "Both/Programs.Texts/editor", instead
// of numbering them.
INSTANTIATE_TEST_SUITE_P(Both, Programs, testing::Values("editor", "recorder"),
                         [](const auto& info) { return CString(info.param); });

} // namespace
