/*
 * Checks what is drawn over the frames of a recording: cursors, click effects, pressed keys,
 * captions, logos and the time. Most tests write a small recording with a RecordingWriter, whose
 * blocks come from a settings file and must be set before Open, then read it back and inspect
 * single pixels or count those of one colour. Others compare the picture with one drawn by Windows
 * or by a fresh reader. The last test needs no recording and asks the placing functions directly.
 */
#include <deque>
#include <random>
#include <set>

#include "common/drawing/imagefiles.h"
#include "common/drawing/shapes.h"
#include "common/files/settings.h"
#include "framework/thread.h"
#include "framework/wide.h"
#include "recfile/overlays/dibcanvas.h"
#include "tests/recfile/recordingtest.h"
#include "tests/support/libraryimports.h"
#include "tests/support/longnamedfont.h"
#include "tests/support/textscreen.h"

namespace {

using Overlays = RecordingTest;
using Pixels = std::vector<uint32_t>;

// Has no fourth byte; comparisons with pictures of a reader add 0xFF000000.
constexpr uint32_t Ground = 0x4080C0;
const CSize frameSize(400, 200);

uint32_t ColorAt(const DibCanvas& canvas, int x, int y)
{
    return canvas.Pixels()[y * canvas.Size().cx + x] & 0xFFFFFF;
}

TEST_F(Overlays, CursorsLookLikeThoseOfWindows)
{
    // Columns that are black, white, transparent and inverting in turn.
    const CString keeps = CString(32 * 4, '\x33'), inverts = CString(32 * 4, '\x55');
    // Each row has 32 bits, which are 4 bytes. 0x33 is 00110011 and 0x55 is 01010101, so the pairs
    // of mask bits run through 00, 01, 10 and 11, the four kinds of pixel that a cursor without
    // colours can have.
    const Owner<HCURSOR, DestroyCursor> plain(
        CreateCursor(nullptr, 3, 4, 32, 32, keeps.data(), inverts.data()));
    const HCURSOR cursors[] = {LoadCursorW(nullptr, IDC_ARROW), LoadCursorW(nullptr, IDC_IBEAM),
                               LoadHandCursor(), plain};
    RecordingWriter writer;
    ASSERT_TRUE(writer.Open(RecordingParams(path, 400, 200, 10)));
    for (const HCURSOR cursor : cursors) {
        // At x = 380 and y = -3 a cursor of 32 pixels sticks out of the frame on the right and at
        // the top, so clipping is tested as well.
        const CursorState state{.shape = int8_t(writer.AddCursorPicture(cursor)), .x = 380, .y = -3};
        writer.AddFrame(Pixels(400 * 200, Ground).data(), 1600, state);
    }
    // A cursor that was added before gets its old number instead of a second picture.
    EXPECT_EQ(1, writer.AddCursorPicture(cursors[1]));
    EXPECT_EQ(0, writer.AddCursorPicture(nullptr));
    // There is no picture 100. The loop below expects cursors[4 % 4] for this fifth frame, so an
    // unknown number has to show the first picture, the arrow.
    writer.AddRepeat({.shape = 100, .x = 380, .y = -3});
    ASSERT_TRUE(writer.Close());

    RecordingReader reader;
    ASSERT_TRUE(reader.Open(path));
    // Seek fails after the last frame, which ends the loop.
    for (int frame = 0; reader.Seek(frame, true); ++frame) {
        const DibCanvas wanted(frameSize);
        std::ranges::fill(wanted.Pixels(), Ground);
        // DrawIconEx puts the upper left corner of the picture at the given point and ignores the
        // hot spot. The stored position therefore has to mean that corner too, even for the cursor
        // whose hot spot is (3, 4).
        DrawIconEx(wanted, 380, -3, cursors[frame % 4], 0, 0, 0, nullptr, DI_NORMAL);
        const Pixels drawn = ToPixelPicture(reader.RenderFrame().get()).pixels;
        int differences = 0;
        // Compares the four bytes of a pixel separately and tolerates a difference of 2 in each.
        // The fourth byte of the wanted pixel is set by hand because GDI doesn't keep it.
        for (size_t i = 0; i < drawn.size(); ++i)
            for (const int shift : {0, 8, 16, 24})
                differences += std::abs(int(drawn[i] >> shift & 255) -
                                        int((wanted.Pixels()[i] | 0xFF000000) >> shift & 255)) > 2;
        EXPECT_EQ(0, differences) << frame;
        EXPECT_EQ(Pixels(400 * 200, Ground | 0xFF000000),
                  ToPixelPicture(reader.RenderFrame(false).get()).pixels);
    }
}

// These are globals because the replacement below must be a plain function, which can't capture
// anything.
decltype(&CreateCompatibleDC) systemCreateDC;
std::vector<HDC> contextsOfThread;

// Windows ties a memory context that was created without a model to the calling thread and deletes
// it when that thread ends. Just those contexts are noted; one made from another context is passed
// through unnoted.
HDC WINAPI CreateNotedDC(HDC like)
{
    const HDC made = systemCreateDC(like);
    if (!like) contextsOfThread.push_back(made);
    return made;
}

TEST_F(Overlays, AreDrawnAfterTheEndOfTheThreadThatHasOpenedTheRecording)
{
    RecordingWriter writer;
    ASSERT_TRUE(writer.Open(RecordingParams(path, 400, 200, 10)));
    const int key = writer.AddKeyPicture(*ToImage({60, 20, Pixels(1200, 0xFF112233)}));
    for (int frame = 0; frame < 2; ++frame)
        writer.AddFrame(Pixels(400 * 200, Ground + frame).data(), 1600, {}, key);
    ASSERT_TRUE(writer.Close());

    systemCreateDC = &CreateCompatibleDC;
    ASSERT_TRUE(ReplaceImports(nullptr, systemCreateDC, &CreateNotedDC));
    RecordingReader reader;
    // Join comes before the list is used, so the list needs no lock.
    CThread([&](std::stop_token) { EXPECT_TRUE(reader.Open(path) && reader.RenderFrame()); }).Join();
    std::ranges::for_each(contextsOfThread, DeleteDC); // as Windows does at the end of a thread, unlike Wine
    reader.Seek(1, true);
    // The noted contexts are gone now. Drawing works only if the reader doesn't depend on one of
    // them.
    const Pixels pixels = ToPixelPicture(reader.RenderFrame().get()).pixels;
    // Puts the system's function back, so that later tests in this process don't fill the list.
    ReplaceImports(nullptr, &CreateNotedDC, systemCreateDC);
    // The key picture has 60 * 20 = 1200 pixels, and all of them have to be there.
    EXPECT_EQ(1200, std::ranges::count(pixels, 0xFF112233));
}

TEST_F(Overlays, CaptionKeysAndEffectsScaleWithTheFrame)
{
    const CString settings = In("init.dat");
    Pixels logo(40 * 40, 0xFFFFFFFF);
    // The upper half of the logo is green, the colour that the settings leave out; the lower half
    // stays white.
    std::fill_n(logo.begin(), 40 * 20, 0xFF00FF00);
    ASSERT_TRUE(SaveImageAs(*ToImage({40, 40, logo}), "image/png", In("logo.png")));
    // Places and sizes are thousandths of the frame. In 400 x 200 pixels the caption begins at
    // (40, 10) and is 200 x 40 large, and the logo begins at (320, 20). Colours have red in the
    // lowest byte, so 255 is red and 65280 is green.
    WriteProfileStrings(settings, "UserInfoEdit",
                        {{"xianshiwenzi", "1"},
                         {"Xzuobiao1", "100"},
                         {"Yzuobiao1", "50"},
                         {"shuipingjuli", "500"},
                         {"chuizhijuli", "200"},
                         {"ZiTi", "-30,0,0,0,700,0,0,0,0,0,0,0,0,Arial"},
                         {"ZiTiyanse", "255"},
                         {"shifouxianshiwenzibeijingse", "1"},
                         {"beijingse", "16711935"},
                         {"xianshineirong", "Grüße & more"},
                         {"xianshituxing", "1"},
                         {"Xzuobiao2", "800"},
                         {"Yzuobiao2", "100"},
                         {"toumingdu", "50"},
                         {"toumingse", "65280"},
                         {"tuxingwenjian", In("logo.png")}});
    RecordingWriter writer;
    writer.SetBlocks(settings);
    ASSERT_TRUE(writer.Open(RecordingParams(path, 400, 200, 10)));
    writer.AddCursorPicture(LoadCursorW(nullptr, IDC_ARROW));
    const int key = writer.AddKeyPicture(*ToImage({60, 20, Pixels(1200, 0xFF112233)}));
    writer.AddFrame(Pixels(400 * 200).data(), 1600,
                    {.shape = 0, .x = 60, .y = 150, .click = CursorState::RightClick}, key);
    ASSERT_TRUE(writer.Close());

    RecordingReader reader;
    ASSERT_TRUE(reader.Open(path));
    const CursorEffectItem effect{.decoration = {ShapeEllipse + 1, RGB(255, 255, 0), 32, 32},
                                  .leftClick = {ShapeRectangle + 1, RGB(255, 0, 0), 32, 32},
                                  .rightClick = {ShapeRectangle + 1, RGB(0, 0, 255), 10, 10},
                                  .decorationTransparency = CursorEffectItem::Translucent};
    const DibCanvas canvas({820, 400});
    // The frame gets 800 x 400 pixels, twice its own size, and begins at x = 20. This shows
    // whether the overlays follow both the scale and the offset.
    DrawCaptionOverlay(canvas, {20, 0, 820, 400}, *reader.overlays, &effect, reader.DecodeFrame(0).marks);
    // The bitmap uses the memory of the canvas, which therefore has to outlive it.
    Gdiplus::Bitmap picture(820, 400, 820 * 4, PixelFormat32bppRGB,
                            reinterpret_cast<BYTE*>(canvas.Pixels().data()));
    EXPECT_TRUE(
        SaveImageAs(picture, "image/png", NamedFolder(L"PICTURES_FOLDER") + "\\recording-overlays.png"));

    // Takes a point of the recorded frame: (171, 91) becomes (362, 182) on the canvas.
    const auto at = [&](int x, int y) { return ColorAt(canvas, 20 + 2 * x, 2 * y); };
    // A key picture 60 pixels wide in the middle of 400 begins at 170, so 171 is inside and 169 is
    // outside.
    EXPECT_EQ(0x112233u, at(171, 91));
    EXPECT_EQ(0u, at(169, 91));
    EXPECT_EQ(0u, at(330, 30)) << "the colour that is left out";
    // White at 50 percent over a black frame gives about 0x7F.
    EXPECT_NEAR(0x7F, at(330, 50) & 255, 1);
    // The mark of the right click is 10 pixels wide around (60, 150), so it begins at (55, 145).
    // The point lies up and left of the arrow, which would hide the mark.
    EXPECT_EQ(0x0000FFu, at(57, 147));
    // Outside the small mark but inside the decoration of 32 pixels: yellow, half transparent over
    // black.
    EXPECT_EQ(0x808000u, at(50, 150));
    // The caption ends at x = 40 + 200 = 240 and y = 50, so 238 still has its background and 242
    // doesn't.
    EXPECT_EQ(0xFF00FFu, at(238, 48)) << "behind the text";
    EXPECT_EQ(0u, at(242, 48));
    int redInside = 0;
    // These are the bounds of the caption on the canvas: 20 + 2 * 40 = 100 to 500 across, and 20
    // to 100 down.
    for (int y = 20; y < 100; ++y)
        for (int x = 100; x < 500; ++x) redInside += ColorAt(canvas, x, y) == 0xFF0000;
    EXPECT_GT(redInside, 3000);
    // No red may lie outside the caption. As the mark of the left click would be red too, this
    // also shows that a right click doesn't draw it.
    EXPECT_EQ(redInside, std::ranges::count_if(
                             canvas.Pixels(), [](uint32_t pixel) { return (pixel & 0xFFFFFF) == 0xFF0000; }));
}

// Returns the rows without the fourth bytes, which GDI changes.
Pixels RowsOf(const DibCanvas& canvas, int top, int bottom)
{
    const size_t width = canvas.Size().cx;
    Pixels rows(canvas.Pixels().begin() + top * width, canvas.Pixels().begin() + bottom * width);
    for (uint32_t& pixel : rows) pixel &= 0xFFFFFF;
    return rows;
}

// Compares a reader that is used again and again with a fresh one for the same frame. Anything
// left over from an earlier picture makes the two differ.
TEST_F(Overlays, NothingOfFormerPicturesRemains)
{
    const CSize size(300, 333);
    const CString settings = In("init.dat");
    WriteProfileStrings(settings, "UserInfoEdit",
                        {{"xianshiwenzi", "1"}, {"xianshineirong", "Vestrel"}, {"suijibianhuashijian", "2"}});
    RecordingWriter writer;
    writer.SetBlocks(settings);
    ASSERT_TRUE(writer.Open(RecordingParams(path, size.cx, size.cy, 5)));
    writer.AddCursorPicture(LoadCursorW(nullptr, IDC_ARROW));
    const int key = writer.AddKeyPicture(*ToImage({60, 20, Pixels(1200, 0xFF112233)}));
    TextScreen screen(size);
    // The generator has its default seed, so a failing step can be repeated.
    std::minstd_rand random;
    const auto below = [&](int end) { return int(random() % end); };
    constexpr int frames = 150;
    for (int frame = 0; frame < frames; ++frame) {
        frame % 9 ? screen.Type() : screen.Scroll();
        // About a quarter of the frames hide the cursor with shape -1, and about four in five have
        // no key. Overlays thus keep appearing and vanishing between neighbouring frames.
        writer.AddFrame(screen.Pixels().data(), screen.Stride(),
                        {.shape = int8_t(below(4) ? 0 : -1),
                         .x = below(size.cx),
                         .y = below(size.cy),
                         .click = int8_t(below(3))},
                        below(5) ? -1 : key);
    }
    ASSERT_TRUE(writer.Close());

    RecordingReader reader;
    ASSERT_TRUE(reader.Open(path));
    std::deque<std::shared_ptr<const DibCanvas>> kept; // others may use several pictures at a time
    for (int step = 0, frame = 0; step < 250; ++step) {
        // Mostly goes to the next frame, as playing does, and sometimes jumps, which may also lead
        // backwards or to the same frame.
        frame = below(4) ? (frame + 1) % frames : below(frames);
        CursorEffectItem effect{.decorationTransparency = below(3)};
        for (CursorMark* mark : {&effect.decoration, &effect.leftClick, &effect.rightClick})
            *mark = {below(ShapeCount + 1), 0x3060C0, 1 + below(60), 1 + below(60)};
        const auto drawn = RecordingReader::Drawn(below(3));
        const CursorEffectItem* const used = below(2) ? &effect : nullptr;
        RecordingReader fresh;
        // Both readers seek to the same frame, but the fresh one has composed nothing before.
        ASSERT_TRUE(fresh.Open(path) && fresh.Seek(frame, true) && reader.Seek(frame, true));
        const auto wanted = fresh.Compose(drawn, used), found = reader.Compose(drawn, used);
        ASSERT_EQ(RowsOf(*wanted, 0, size.cy), RowsOf(*found, 0, size.cy)) << step;
        // The rows reported here are those that the reader regards as unchanged. They have to
        // equal the same rows of the former step's picture, or a window that repaints only changed
        // rows would show old content.
        if (!kept.empty())
            reader.ChangedRows().ForEach(false, [&](int top, int bottom) {
                ASSERT_EQ(RowsOf(*kept.back(), top, bottom), RowsOf(*found, top, bottom)) << step;
            });
        // Added after the comparison, so that kept.back() was still the former picture there. The
        // limit below is between 1 and 4, so the newest picture always stays for the next step.
        kept.push_back(found);
        while (kept.size() > size_t(1 + below(4))) kept.pop_front();
        // Bitmaps use the same memory.
        if (below(5) == 0) std::ignore = reader.RenderFrame(false);
    }
}

// Writes one picture with the caption of the settings and returns it as the player shows it.
PixelPicture ShownWith(const CString& path, const std::vector<ProfileValue>& caption,
                       const TimeStampSettings& stamp = {})
{
    const CString settings = path + ".ini";
    // Tests call this several times with the same path. Without the deletion, values of a former
    // caption could remain.
    DeleteFileW(Wide(settings).c_str());
    WriteProfileStrings(settings, "UserInfoEdit", caption);
    RecordingWriter writer;
    writer.SetBlocks(settings, &stamp);
    EXPECT_TRUE(writer.Open(RecordingParams(path, 400, 200, 10)));
    writer.AddFrame(Pixels(400 * 200, Ground).data(), 1600);
    EXPECT_TRUE(writer.Close());
    RecordingReader reader;
    EXPECT_TRUE(reader.Open(path));
    return ToPixelPicture(reader.RenderFrame().get());
}

TEST_F(Overlays, ALongTextIsWrappedAndCompletelyVisible)
{
    // Counts pixels of pure red. Smoothed edges have other colours and don't count. The caption
    // begins at y = 180 of 200, so a text of several lines has no room below its place.
    const auto countRed = [&](const CString& text) {
        return std::ranges::count(ShownWith(path, {{"xianshiwenzi", "1"},
                                                   {"Xzuobiao1", "500"},
                                                   {"Yzuobiao1", "900"},
                                                   {"shuipingjuli", "200"},
                                                   {"chuizhijuli", "100"},
                                                   {"ZiTi", "-16,0,0,0,700,0,0,0,0,0,0,0,0,Arial"},
                                                   {"ZiTiyanse", "255"},
                                                   {"xianshineirong", text}})
                                      .pixels,
                                  0xFFFF0000);
    };
    const auto word = countRed("HHHH");
    EXPECT_GT(word, 50);
    CString four = "HHHH HHHH HHHH HHHH";
    // Exactly four times the pixels means that no line is cut off and that the letters have kept
    // their size.
    EXPECT_EQ(countRed(four), 4 * word);
    EXPECT_EQ(countRed("HHHH\r\nHHHH"), 2 * word);
    // So many lines can't fit at full size, so the count is merely required to show that something
    // of the word is visible.
    EXPECT_GT(countRed(CString(15, '\n') + "HHHH"), 10) << "in smaller letters";
}

TEST_F(Overlays, AFontIsFoundByTheBeginningOfItsName)
{
    const LongNamedFont font(400);
    LOGFONTW chosen{.lfWeight = 400};
    // The field has room for 31 characters and a zero, so a longer name is cut. copy() writes no
    // zero itself; the initialization of the structure has already put one there.
    Wide(font.name).copy(chosen.lfFaceName, LF_FACESIZE - 1);
    EXPECT_EQ(Narrow(LoadFont(StoreFont(chosen)).lfFaceName), font.name);
}

TEST_F(Overlays, NoLogoCoversTheTime)
{
    TimeStampSettings stamp{.x = 25, .y = 50, .width = 500, .height = 150};
    stamp.font.height = -14;
    SetFieldText(stamp.font.faceName, "Arial");
    for (const auto& [width, height] : {std::pair(100, 60), {400, 200}}) {
        const CString logo = In("logo.png");
        ASSERT_TRUE(
            SaveImageAs(*ToImage({width, height, Pixels(width * height, 0xFFFFFFFF)}), "image/png", logo));
        const PixelPicture shown = ShownWith(path, {{"xianshituxing", "1"}, {"tuxingwenjian", logo}}, stamp);
        // The time takes 200 x 30 pixels from (10, 10), which are 25, 50, 500 and 150 thousandths
        // of the frame. The three points checked lie near two corners and in the middle of it.
        const auto isFree = [&](int x, int y) { return shown.pixels[y * 400 + x] == (Ground | 0xFF000000); };
        EXPECT_TRUE(isFree(11, 11) && isFree(100, 25) && isFree(208, 38)) << width;
        // The logo may lose the area of the time but no more. A logo of 400 x 200 keeps at least
        // 80000 - 6000 = 74000 white pixels.
        EXPECT_GE(std::ranges::count(shown.pixels, 0xFFFFFFFF), width * height - 200 * 30) << width;
    }
}

// In a small range, a long text needs more room than the settings have for it.
TEST_F(Overlays, NoLogoCoversALongText)
{
    // A width of 1 turns the logo off, which gives the count for the text alone. The place of the
    // text is 120 x 20 pixels, too small for three words of this size, so it grows towards the
    // logo at y = 60.
    const auto countRed = [&](int width, int height) {
        const CString logo = In("logo.png");
        EXPECT_TRUE(
            SaveImageAs(*ToImage({width, height, Pixels(width * height, 0xFFFFFFFF)}), "image/png", logo));
        return std::ranges::count(ShownWith(path, {{"xianshiwenzi", "1"},
                                                   {"Xzuobiao1", "0"},
                                                   {"Yzuobiao1", "0"},
                                                   {"shuipingjuli", "300"},
                                                   {"chuizhijuli", "100"},
                                                   {"ZiTi", "-30,0,0,0,700,0,0,0,0,0,0,0,0,Arial"},
                                                   {"ZiTiyanse", "255"},
                                                   {"xianshineirong", "HHHH HHHH HHHH"},
                                                   {"xianshituxing", width > 1 ? "1" : "0"},
                                                   {"tuxingwenjian", logo},
                                                   {"Xzuobiao2", "0"},
                                                   {"Yzuobiao2", "300"}})
                                      .pixels,
                                  0xFFFF0000);
    };
    const auto whole = countRed(1, 1);
    EXPECT_GT(whole, 500);
    EXPECT_EQ(countRed(100, 50), whole) << "beside the text";
    EXPECT_EQ(countRed(400, 200), whole) << "behind the text";
}

TEST_F(Overlays, AMovingLogoLeavesRoomForPressedKeys)
{
    // The second logo is wide but low and still fits beside the keys. The third takes 300 of 360
    // rows, so it may cover them.
    for (const auto& [width, height, hasRoom] :
         {std::tuple(90, 60, true), {360, 30, true}, {400, 300, false}}) {
        const CString logo = In("logo.png"), settings = In("init.dat");
        ASSERT_TRUE(
            SaveImageAs(*ToImage({width, height, Pixels(width * height, 0xFFFFFFFF)}), "image/png", logo));
        WriteProfileStrings(settings, "UserInfoEdit",
                            {{"xianshituxing", "1"}, {"tuxingwenjian", logo}, {"suijibianhuashijian", "2"}});
        RecordingOverlays overlays({640, 360}, settings, {});
        overlays.keys = {{WidestKeyCaption, KeyCaptionHeight}};
        // The place of the widest key caption, measured once and compared with all places of the
        // logo.
        const CRect keys = PlaceKeys(overlays, 0).at(0).place;
        std::set<std::pair<int, int>> places;
        // The logo moves every two seconds, so each pass sees a new place. There are 199 passes,
        // and more than 100 different places are wanted, even for the logo that has no room.
        for (int second = 2; second < 400; second += 2) {
            const CRect place = PlaceCaption(overlays, second * 1000).at(0).place;
            EXPECT_TRUE(!hasRoom || place.Common(keys).IsEmpty()) << width << " at " << second;
            places.emplace(place.left, place.top);
        }
        EXPECT_GT(places.size(), 100u) << width;
    }
}

} // namespace
