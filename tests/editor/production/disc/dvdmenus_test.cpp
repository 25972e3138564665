/*
 * Makes DVD menus from a design file and three coloured titles, and checks the pictures, the clips
 * and the finished disc. MakeMenuImages turns the design into pages with buttons; each page
 * becomes a clip, gets its highlights through spumux and is listed with the titles in the XML for
 * dvdauthor, whose folder then goes into an image. The fixture draws the pictures that the design
 * refers to, and its tests share one temporary folder layout, in which later steps read the files
 * of earlier ones.
 */
#include "spare/editor/production/dvdmenus/dvdmenuimages.h"

#include <gmock/gmock.h>

#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/production/disc/dvdauthoringjob.h"
#include "editor/production/disc/dvdauthorxml.h"
#include "editor/production/disc/xmlfile.h"
#include "editor/render/export/exportwriter.h"
#include "media/engine/libraries.h"
#include "tests/editor/production/disc/disctools.h"
#include "tests/editor/testeditor.h"
#include "tests/support/media.h"
#include "tests/support/outside.h"

namespace {

// The colours have red in the lowest byte: 65535 is 0x00FFFF and appears as the yellow pixel
// 0xFFFFFF00, and 255 appears as red. The second caption names a missing font on purpose, because
// its text must be drawn all the same.
constexpr const char* Design = R"([Frame]
frame_num=2
frame0_path=frame.png
frame0_pos=80,140,288,216
frame1_path=frame.png
frame1_pos=400,140,288,216
[RootMenu]
playallbtn_path=button.png
playallbtn_pos=256,200,256,64
playallbtn_caption=Play all
playallbtn_font_name=Segoe UI
playallbtn_font_size=22
playallbtn_font_color=65535
menubtn_path=button.png
menubtn_pos=256,300,256,64
menubtn_caption=Scenes
menubtn_font_name=No such font
menubtn_font_size=22
menubtn_font_color=16777215
[Buttons]
returnbtn_path=button.png
returnbtn_pos=336,450,96,48
privbtn_path=button.png
privbtn_pos=208,450,96,48
nextbtn_path=button.png
nextbtn_pos=464,450,96,48
[Heading]
text_num=1
text0_content=Lessons
text0_pos=80,40,600,60
text0_font_size=30
text0_font_color=255
)";
// With two frames on a page, three titles need a second page of scenes, on which one frame stays
// empty.
constexpr Pixel TitleColors[]{0xFFC04040, 0xFF40C040, 0xFF4040C0};

class DvdMenus : public testing::Test
{
protected:
    DvdMenus()
    {
        // Must run while Places() still names the product's folder, since a test may replace it
        // with a DiscTools object later.
        InitFFmpegLibraries(Places().programFolder);
        for (const CString folder : {"Frames", "MenuButtons", "ReturnBtn", "PrveBtn", "NextBtn"})
            CreateDirectoryW(Wide(Path(folder)).c_str(), nullptr);
        // The frame is transparent both inside and outside its golden rim, so a title can be cut
        // to the rim's shape only if the two areas are told apart.
        OutputOfOutside({"convert", "-size", "288x216", "xc:none", "-fill", "none", "-stroke", "gold",
                         "-strokewidth", "8", "-draw", "roundrectangle 8,8 279,207 50,50",
                         Path("Frames\\frame.png")});
        OutputOfOutside({"convert", "-size", "256x64", "xc:none", "-fill", "steelblue", "-draw",
                         "roundrectangle 0,0 255,63 16,16", "-depth", "8", Path("button.png")});
        for (const CString folder : {"MenuButtons", "ReturnBtn", "PrveBtn", "NextBtn"})
            CopyFileW(Wide(Path("button.png")).c_str(), Wide(Path(folder + "\\button.png")).c_str(), FALSE);
        EXPECT_TRUE(WriteTextToFile(menu.templatePath, Design));
        for (const Pixel color : TitleColors)
            menu.titles.push_back(std::make_shared<PixelImage>(PixelImage::Filled(64, 48, color)));
    }
    CString Path(const CString& name) const { return editor.folder.path + "\\" + name; }
    static CString Names(const std::vector<DvdButton>& buttons)
    {
        CString names;
        for (const DvdButton& button : buttons) names += button.name + " ";
        return names;
    }
    // Counts exact matches, so the smoothed edges of letters are left out.
    static int Count(const PixelImage& image, Pixel color)
    {
        int count = 0;
        for (int y = 0; y < image.Height(); ++y)
            for (int x = 0; x < image.Width(); ++x) count += image.At(x, y) == color;
        return count;
    }

    // Must be declared before menu, whose initialiser already uses the editor's folder through
    // Path.
    TestEditor editor;
    DvdMenu menu{{720, 576}, Path("menu.ini"), editor.folder.path};
};

} // namespace

TEST_F(DvdMenus, PagesShowTheTitlesInsideTheirFrames)
{
    const std::vector<DvdMenuPage> pages = MakeMenuImages(menu, editor.folder.path);
    ASSERT_EQ(pages.size(), 3u);
    // The first page is the root menu with its two buttons. The numbers of the titles go on from
    // page to page, and the last page has no "next".
    EXPECT_EQ(Names(pages[0].buttons), "button1 button2 ");
    EXPECT_EQ(Names(pages[1].buttons), "button1 button2 home prev next ");
    EXPECT_EQ(Names(pages[2].buttons), "button3 home prev ");
    // The design is meant for square pixels, 768 to a line of a 4:3 picture with 576 lines. Its
    // left edge 80 becomes 80 * 720 / 768 = 75 and its right edge 368 becomes 345, while the
    // heights stay.
    EXPECT_EQ(pages[2].buttons[0].place, CRect(75, 140, 345, 356));
    const PixelImage last = FromBitmap(*LoadImageFromFile(pages[2].path));
    EXPECT_EQ(last.At(210, 250), TitleColors[2]);
    EXPECT_EQ(pages[2].picture->At(210, 250), TitleColors[2]);
    EXPECT_EQ(last.At(82, 147), 0xFF282828) << "the corner outside the frame's rim";
    EXPECT_EQ(last.At(510, 250), 0xFF282828) << "the frame without a title";

    PixelImage picture = Scaled(*menu.titles[0], 288, 216);
    const PixelImage frame = FromBitmap(*LoadImageFromFile(Path("Frames\\frame.png")));
    // The opening excludes its right and bottom edge: left is the first column inside the rim,
    // right the first one on it again. The checks follow the middle lines, 144 and 108, where the
    // rounded corners play no part.
    const PixelRect opening = MaskToFrame(picture, frame);
    const auto isRim = [&](int x, int y) { return frame.At(x, y) >> 24 >= 128; };
    EXPECT_TRUE(isRim(opening.left - 1, 108) && !isRim(opening.left, 108));
    EXPECT_TRUE(isRim(opening.right, 108) && !isRim(opening.right - 1, 108));
    EXPECT_TRUE(isRim(144, opening.top - 1) && !isRim(144, opening.top));
    EXPECT_TRUE(isRim(144, opening.bottom) && !isRim(144, opening.bottom - 1));

    PixelImage root = FromBitmap(*LoadImageFromFile(pages[0].path));
    EXPECT_GT(Count(root, 0xFFFFFF00), 50);
    EXPECT_GT(Count(root, opaqueWhite), 50);
    DvdMenuTemplate(menu).DrawTextItems(root, "Heading");
    EXPECT_GT(Count(root, 0xFFFF0000), 50);

    // With an empty design, or a huge number of frames whose place cannot be read, the root page
    // alone must come out.
    for (const char* damaged : {"", "[Frame]\nframe_num=2000000000\nframe0_path=frame.png\nframe0_pos=x"}) {
        EXPECT_TRUE(WriteTextToFile(menu.templatePath, damaged));
        EXPECT_EQ(MakeMenuImages(menu, editor.folder.path).size(), 1u);
    }
}

TEST_F(DvdMenus, DebiansToolsMakeADiscOfThem)
{
    const DiscTools tools("real");
    DvdAuthoringJob job;
    const auto record = [](const CString& file) { return DvdItemRecord{file, "4:3", "pal", "en", "en"}; };
    std::vector<DvdItemRecord> menus;
    const std::vector<DvdMenuPage> pages = MakeMenuImages(menu, editor.folder.path);
    try {
        for (const DvdMenuPage& page : pages) {
            const SpumuxValues values{
                "PAL", "00:00:00.00", Path("base.png"), Path("highlight.png"), Path("select.png"), "yes"};
            // WriteSpumuxXml fills in the file that it finds, so each page starts from this empty
            // form and not from the values of the page before.
            EXPECT_TRUE(WriteTextToFile(
                Path("spu.xml"),
                R"(<subpictures format=""><stream><spu start="" image="" highlight="" select="" force=""><button name="old"/></spu></stream></subpictures>)"));
            ASSERT_TRUE(
                MakeMenuClip(editor.folder.path, page.path, "", Path("clip.vob"), TvStandards[1], "4:3"));
            // The pictures must exist before spumux runs, because the XML refers to them.
            ASSERT_TRUE(MakeSubpictureImages(page.buttons, menu.size, values));
            ASSERT_TRUE(WriteSpumuxXml(Path("spu.xml"), values, page.buttons));
            job.RunSpumux(Path("spu.xml"), Path("clip.vob"), page.path + ".vob");
            menus.push_back(record(page.path + ".vob"));
            menus.back().firstTitle = page.firstTitle;
            menus.back().endTitle = page.endTitle;
            // Puts the highlights over the page for people to look at; the test does not read this
            // picture.
            OutputOfOutside({"convert", page.path, values.highlight, "-composite",
                             NamedFolder(L"PICTURES_FOLDER") + Format("\\dvd-menu-%zu.png", menus.size())});
        }
        RunFFmpeg("-f lavfi -i testsrc2=d=1 -f lavfi -i sine=d=1 -target pal-dvd -aspect 4:3 \"" +
                  Path("title.vob") + "\"");
        ASSERT_TRUE(
            WriteDvdAuthorXml(job.TemplatePath(), menus, {3, record(Path("title.vob"))}, Path("disc.xml")));
        job.RunDvdAuthor(Path("disc"), Path("disc.xml"));
        // The image takes the contents of both folders, which the listing below confirms with one
        // file from each.
        job.MakeIsoImage(Path("disc.iso"), "", {Path("disc"), Path("Frames")});
    } catch (const ExportFailure& failure) {
        FAIL() << failure.message;
    }
    EXPECT_EQ(Probe(Path("disc\\VIDEO_TS\\VTS_01_0.VOB"), "stream=codec_name", "-select_streams s"),
              "codec_name=dvd_subtitle\n");

    EXPECT_THAT(OutputOfOutside({"isoinfo", "-f", "-i", Path("disc.iso")}),
                testing::AllOf(testing::HasSubstr("/VIDEO_TS.IFO"), testing::HasSubstr("/FRAME.PNG")));

    pugi::xml_document xml;
    ASSERT_TRUE(LoadXml(xml, Path("disc.xml")));
    // g1 holds the menu page and g0 tells whether all titles are played. "Next" on page 2 sets g1
    // to 3; after title 3 the root menu is called, finds g1==3 and jumps back to page 3. With g0
    // at 1, title 2 goes on to title 3 instead.
    for (const auto& [node, command] :
         {std::pair("menus/pgc[1]/pre", "if (g1==2) jump menu 2;if (g1==3) jump menu 3;g1=1;"),
          {"menus/pgc[2]/button[@name='next']", "g0=0;g1=3;jump menu 3;"},
          {"menus/pgc[3]/button[@name='prev']", "g0=0;g1=2;jump menu 2;"},
          {"menus/pgc[3]/button[@name='home']", "g0=0;g1=1;jump menu 1;"},
          {"menus/pgc[3]/button[@name='button3']", "g0=0;jump title 3;"},
          {"titles/pgc[2]/post", "if (g0==1) jump title 3;call menu entry root;"},
          {"titles/pgc[3]/post", "call menu entry root;"}})
        EXPECT_STREQ(xml.select_node(Format("//titleset/%s", node).c_str()).node().text().get(), command);
}

TEST_F(DvdMenus, ClipsGetTheirSoundAndRefuseOtherFiles)
{
    // The work folder holds just the frame's picture, so the last check can tell whether the clips
    // leave temporary files behind.
    const CString work = Path("Frames"), sound = Path("sound.wav");
    RunFFmpeg("-f lavfi -i sine=d=2 \"" + sound + "\"");
    ASSERT_TRUE(MakeMenuClip(work, Path("button.png"), sound, Path("menu.vob"), TvStandards[0], "16:9"));
    EXPECT_EQ(ProbeNumber(Path("menu.vob"), "v", "stream=height"), 480);
    EXPECT_NEAR(ProbeNumber(Path("menu.vob"), "a", "stream=duration"), 2, 0.3);
    for (const CString& with : {sound, CString()}) {
        ASSERT_TRUE(MakePictureClip(work, Path("button.png"), 25, with, Path("still.mpg")));
        EXPECT_EQ(ProbeNumber(Path("still.mpg"), "v", "stream=height"), 536);
        EXPECT_EQ(ProbeText(Path("still.mpg"), "a", "stream=codec_name"), with.empty() ? "" : "mp2");
    }
    ASSERT_TRUE(MakePictureClip(work, Path("button.png"), 29.97f, "", Path("still.mpg")));
    EXPECT_EQ(ProbeText(Path("still.mpg"), "v", "stream=r_frame_rate"), "30000/1001");
    // A sound file is no picture, and the design file in the next line is no XML; both calls must
    // report this by returning false.
    EXPECT_FALSE(MakeMenuClip(work, sound, sound, Path("none.vob"), TvStandards[0], "4:3"));
    EXPECT_FALSE(WriteSpumuxXml(menu.templatePath, {}, {}));
    EXPECT_EQ(ListFilesInFolder(work), CStringArray{"frame.png"});
}
