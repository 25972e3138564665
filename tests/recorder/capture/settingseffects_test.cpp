// Changes one control of the settings at a time, and looks for its effect in a recording as the player shows
// it, in the film that is made from it, and in a film that is recorded directly.
#include "tests/recorder/capture/capturefixture.h"

#include "common/drawing/bmpfile.h"
#include "common/files/filedialogs.h"
#include "common/files/settings.h"
#include "media/mediaprobes.h"
#include "media/mediareader.h"
#include "playback/recordingplaybackwindow.h"
#include "recorder/settings/resource.h"
#include "recorder/settings/settingssheet.h"
#include "recorder/tools/convertrecording.h"
#include "skin/controls/colorpickerbutton.h"
#include "tests/support/colorpictures.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

namespace {

// Written as 0xRRGGBB. The three differ by more than the tolerance of AreaOf in at least one
// channel, so none is taken for another.
constexpr uint32_t Ground = 0x2050A0, Early = 0x20E020, Late = 0xE0E020;
// The cursor reaches 16 pixels to each side of this point, so it stays clear of the small
// rectangle that Record draws and of the usual place of the text.
const CPoint ClickPlace(160, 60);

// Everything that the settings can change in a recording or a film.
class Outcome
{
public:
    // Tries to open the file as a recording first and treats it as a film if that fails. Whether
    // film has a value then decides where At gets its pictures.
    explicit Outcome(const CString& path) : path(path), recording(path)
    {
        if (recording.reader && recording.error == RecordingError::None) {
            rate = recording.reader->video.frameRate;
            hasSound = !recording.sound->Streams().empty();
            return;
        }
        MediaInfo info;
        std::vector<AudioStreamInfo> audio;
        std::vector<VideoStreamInfo> video;
        ProbeMediaInfo(path, info, audio, video);
        rate = video.at(0).frameRate;
        hasSound = !audio.empty();
        film.emplace().Open(path);
    }

    // Returns the rectangle that encloses all pixels of about this colour.
    CRect AreaOf(uint32_t color, int ms) const
    {
        const PixelPicture picture = ToPixelPicture(At(ms).get());
        // Starts inside out, so that the first matching pixel sets all four edges. If no pixel
        // matches, it stays empty and the result is an empty rectangle at 0, 0.
        CRect area(picture.width, picture.height, 0, 0);
        for (size_t i = 0; i < picture.pixels.size(); ++i) {
            // Each channel may differ by up to 35, because the codecs of films change colours
            // slightly.
            const auto isNear = [&](int shift) {
                return std::abs(int(picture.pixels[i] >> shift & 255) - int(color >> shift & 255)) < 36;
            };
            if (!isNear(0) || !isNear(8) || !isNear(16)) continue;
            const int x = int(i % picture.width), y = int(i / picture.width);
            // The right and bottom edges lie one past the last pixel, as usual for a CRect.
            area = {std::min<int>(area.left, x), std::min<int>(area.top, y), std::max<int>(area.right, x + 1),
                    std::max<int>(area.bottom, y + 1)};
        }
        return area.IsEmpty() ? CRect() : area;
    }
    // The usual time of 500 ms is before the mouse click and before the small rectangle changes
    // its colour.
    bool Has(uint32_t color, int ms = 500) const { return !AreaOf(color, ms).IsEmpty(); }

    double rate = 0;
    bool hasSound = false;
    bool HasClickAt(double ms) const
    {
        // Looks for clicks only if there is a sound stream, and accepts them less than 60 ms away.
        return hasSound &&
               std::ranges::any_of(ClicksIn(path), [=](double at) { return std::abs(at - ms) < 60; });
    }

private:
    ImagePtr At(int ms) const
    {
        if (film) return film->GetFrameAtTime(-1, ms);
        return recording.reader->GetFrameAtTime(0, ms);
    }

    const CString path;
    OpenedRecording recording;
    // Mutable because frames are read from it in const methods.
    mutable std::optional<MediaReader> film;
};

bool AreSimilar(const CRect& one, const CRect& other)
{
    // Each edge may be up to 3 pixels off, because compression blurs borders.
    return std::max({std::abs(one.left - other.left), std::abs(one.top - other.top),
                     std::abs(one.right - other.right), std::abs(one.bottom - other.bottom)}) <= 3;
}

// Set uses this and imagePath to tell the effects where to work, as their functions take no
// arguments. The page is valid only until the sheet is closed.
CWnd* openPage; // of the settings
CString imagePath;

// A click toggles the control, so the result depends on the usual settings: it switches the sound
// off but the text on.
void Tick(int id)
{
    Click(openPage->Item(id));
}

void Choose(int colorButton, uint32_t color)
{
    // The colours here are 0xRRGGBB, while Windows expects red in the lowest byte.
    static_cast<ColorPickerButton*>(CWnd::FromHandle(openPage->Item(colorButton)))
        ->SetColor(RGB(color >> 16, color >> 8 & 255, color & 255));
}

void ShowText()
{
    Tick(IDC_SHOW_TEXT);
    openPage->SetItemText(IDC_CAPTION_TEXT, "Chapter 1");
    // The plain background lets AreaOf find the rectangle of the text, whatever its letters look
    // like.
    Choose(IDC_TEXT_BACKGROUND, Colors::Magenta);
}

void ShowImage(uint32_t color)
{
    ASSERT_TRUE(WritePlain(imagePath, color));
    Tick(IDC_SHOW_IMAGE);
    // Replaces the question for a file by a fixed answer, so that no dialog opens, and restores it
    // after the click. The image must already have been written by then.
    const auto windows =
        std::exchange(AskForFiles, [&](const FileQuestion&) { return FileAnswer{{imagePath}}; });
    Tick(IDC_CHOOSE_IMAGE);
    AskForFiles = windows;
}

void Place(int button, const char* x, const char* y, const char* width, const char* height)
{
    // Sending the command doesn't return while the dialog is open. The values are therefore posted
    // beforehand, and the message loop of the dialog handles them when it is the active window.
    openPage->Post([=] {
        CWnd& dialog = *CWnd::FromHandle(GetActiveWindow());
        for (const auto& [id, text] : {std::pair(IDC_PLACE_X, x),
                                       {IDC_PLACE_Y, y},
                                       {IDC_PLACE_WIDTH, width},
                                       {IDC_PLACE_HEIGHT, height}})
            dialog.SetItemText(id, text);
        dialog.Send(WM_COMMAND, IDOK);
    });
    openPage->Send(WM_COMMAND, WPARAM(button));
}

struct SettingsEffect
{
    // Also becomes the name of the test, without its spaces and punctuation.
    const char* name;
    int tab;
    // Null if the sheet has no control for the effect; Record then changes the settings file
    // instead.
    void (*set)();
    // Must be false for a recording with the usual settings and true after the change, in
    // recordings and films alike.
    bool (*isVisible)(const Outcome& film);
};

const SettingsEffect Effects[] = {
    {"Record sound", IDC_TAB_BASIC, [] { Tick(IDC_RECORD_SOUND); },
     [](const Outcome& film) { return !film.hasSound; }},
    {"Record cursor", IDC_TAB_BASIC, [] { Tick(IDC_RECORD_CURSOR); },
     [](const Outcome& film) { return !film.Has(Colors::White); }},
    {"Record video", IDC_TAB_BASIC, [] { Tick(IDC_RECORD_VIDEO); },
     [](const Outcome& film) { return film.Has(Early, 2500) && !film.Has(Late, 2500); }},
    {"Recording rate", IDC_TAB_BASIC, [] { openPage->SetItemText(IDC_FRAME_RATE, "20"); },
     [](const Outcome& film) { return film.rate == 20; }},
    {"Show time on the frames", IDC_TAB_TIMESTAMP,
     [] {
         Tick(IDC_SHOW_TIME);
         Choose(IDC_TIME_BACKGROUND, Colors::Magenta);
         // The position is in percent: 80 % of the height of 240 is 192, where the upper edge is
         // expected.
         openPage->SetItemText(IDC_TIME_Y, "80");
     },
     [](const Outcome& film) { return std::abs(film.AreaOf(Colors::Magenta, 500).top - 192) < 3; }},
    {"Add mouse click sounds automatically", IDC_TAB_AUDIO, [] { Tick(IDC_CLICK_SOUND); },
     [](const Outcome& film) { return film.HasClickAt(1000); }},
    {"Show text", IDC_TAB_TEXT_IMAGE, ShowText,
     [](const Outcome& film) {
         // Without an interval the text must also stay where it is, so two moments are compared.
         return AreSimilar(film.AreaOf(Colors::Magenta, 500), {6, 211, 166, 240}) &&
                film.AreaOf(Colors::Magenta, 500) == film.AreaOf(Colors::Magenta, 2500);
     }},
    {"The text's position and size", IDC_TAB_TEXT_IMAGE,
     [] {
         ShowText();
         // In percent of 320 x 240: left 80, top 120, width 240 and height 60, so the right edge
         // is at 320 and the lower one at 180.
         Place(IDC_SET_TEXT_PLACE, "25", "50", "75", "25");
     },
     [](const Outcome& film) {
         return AreSimilar(film.AreaOf(Colors::Magenta, 500), {80, 120, 320, 180});
     }},
    {"Time interval", IDC_TAB_TEXT_IMAGE,
     [] {
         ShowText();
         openPage->SetItemText(IDC_CHANGE_INTERVAL, "2");
     },
     [](const Outcome& film) {
         // The two moments lie just before and at the change after 2 seconds. The text must keep
         // its place within each interval and its size across the change.
         const CRect before = film.AreaOf(Colors::Magenta, 1900), after = film.AreaOf(Colors::Magenta, 2000);
         return AreSimilar(before, film.AreaOf(Colors::Magenta, 100)) && !AreSimilar(before, after) &&
                AreSimilar(after, film.AreaOf(Colors::Magenta, 3300)) &&
                AreSimilar(CRect({}, before.Size()), CRect({}, after.Size()));
     }},
    {"Show image", IDC_TAB_TEXT_IMAGE, [] { ShowImage(Colors::Red); },
     [](const Outcome& film) {
         return AreSimilar(film.AreaOf(Colors::Red, 500), {0, 0, 320, 180});
     }},
    {"The image's position and size", IDC_TAB_TEXT_IMAGE,
     [] {
         ShowImage(Colors::Red);
         // Gives left 160, top 120, width 80 and height 96, so the image ends at 240 and 216.
         Place(IDC_SET_IMAGE_PLACE, "50", "50", "25", "40");
     },
     [](const Outcome& film) {
         return AreSimilar(film.AreaOf(Colors::Red, 500), {160, 120, 240, 216});
     }},
    {"Transparency", IDC_TAB_TEXT_IMAGE,
     [] {
         ShowImage(Colors::Red);
         // At 50, red and ground are mixed in equal parts: FF and 20 give 8F, 00 and 50 give 28,
         // 00 and A0 give 50. That is the colour 0x8F2850.
         SendMessageW(openPage->Item(IDC_TRANSPARENCY), TBM_SETPOS, TRUE, 50);
     },
     [](const Outcome& film) { return film.Has(0x8F2850) && !film.Has(Colors::Red); }},
    {"Transparent color", IDC_TAB_TEXT_IMAGE,
     [] {
         ShowImage(Colors::Black);
         Choose(IDC_TRANSPARENT_COLOR, Colors::Black);
         // A recording with the usual settings also shows the ground and no black. Only the text
         // makes this check fail there, as AreNotVisibleWithoutTheirControls requires.
         ShowText();
     },
     [](const Outcome& film) {
         return film.Has(Colors::Magenta) && film.Has(Ground) && !film.Has(Colors::Black);
     }},
    {"No transparent color", IDC_TAB_TEXT_IMAGE,
     [] {
         ShowImage(Colors::Black);
         // Choose would drop the highest byte and so select black, which would make the image
         // transparent.
         static_cast<ColorPickerButton*>(CWnd::FromHandle(openPage->Item(IDC_TRANSPARENT_COLOR)))
             ->SetColor(0xFF000000);
     },
     [](const Outcome& film) {
         return AreSimilar(film.AreaOf(Colors::Black, 500), {0, 0, 320, 180});
     }},
    {"Highlight mouse clicks", 0, nullptr, [](const Outcome& film) { return !film.Has(0xF54040, 1000); }}};

// Is both the test fixture and the window under the mouse, so that the shape of the cursor is
// known and the click reaches no other program.
struct SettingsEffects : testing::Test, CWnd
{
    SettingsEffects()
    {
        OnMessage(WM_SETCURSOR, &SettingsEffects::ShowOwnCursor);
        Create({.style = WS_POPUP | WS_VISIBLE, .exStyle = WS_EX_TOPMOST, .rect = {0, 0, 320, 240}});
    }
    void ShowOwnCursor() { SetCursor(cursor); }

    // Returns the outcomes of a recording, of its conversion and of a film. Without an effect, the settings
    // are the usual ones.
    void Record(const SettingsEffect* effect, const std::function<void(const CString&, const Outcome&)>& look)
    {
        for (const OutputFormat format : {OutputFormat::Wqz, OutputFormat::Mp4}) {
            CaptureFixture fixture(format);
            // Switched on beforehand, so that the click on its control in the effect "Record
            // cursor" switches it off.
            fixture.settings.recordCursor = true;
            if (effect && effect->set) Set(fixture, *effect);
            if (effect && !effect->set)
                WriteProfileString(fixture.settings.iniPath, "QDEPlaySettings", "bofangkongzhi6", "0");
            // Set again because the sheet works on the same settings and could have changed the
            // format.
            fixture.settings.outputFormat = format;
            int number = 0;
            fixture.change = [&](const DibCanvas& picture) {
                // The pictures 0 to 9 get the early colour and those from 10 on the late one. A
                // recording without video still shows the early one at 2500 ms.
                const bool isLate = number++ >= 10;
                std::ranges::fill(picture.Pixels(), Ground);
                // Lies below the usual area of the image and to the right of the usual area of the
                // text, so neither covers it.
                CDC(picture).FillSolidRect({290, 190, 310, 200},
                                           isLate ? RGB(0xE0, 0xE0, 0x20) : RGB(0x20, 0xE0, 0x20));
            };
            SetForegroundWindow(*this);
            MoveMouse(*this, ClickPlace);
            fixture.Start();
            fixture.Pass(9);
            // Comes after picture 9, so at the usual rate its sound and highlight are expected at
            // 1000 ms. The 26 frames after it lead to 3500 ms, which covers the latest moment that
            // the effects look at.
            Click(*this, ClickPlace);
            fixture.Pass(26);
            const CString path = fixture.Finish().files.at(0);
            look(format == OutputFormat::Wqz ? "recording" : "film", Outcome(path));
            // Only the own format is converted; the other one is a film already.
            if (format != OutputFormat::Wqz) continue;
            const CString converted = fixture.settings.outputFolder + "\\converted.mp4";
            ASSERT_TRUE(ConvertRecording(path, converted, [](double) { return true; }));
            look("converted film", Outcome(converted));
        }
    }

    void Set(CaptureFixture& fixture, const SettingsEffect& effect)
    {
        RangeSelector selector(fixture.settings);
        SettingsSheet sheet(fixture.settings, selector);
        ASSERT_TRUE(sheet.Create());
        sheet.Show();
        SetForegroundWindow(sheet);
        PumpMessages();
        Click(sheet.Item(effect.tab));
        // The pages lie on top of each other, so the visible one at the centre belongs to the tab
        // that was just clicked.
        openPage =
            CWnd::FromHandle(ChildWindowFromPointEx(sheet, sheet.ClientRect().Center(), CWP_SKIPINVISIBLE));
        imagePath = fixture.recorder.folder.path + "\\logo.bmp";
        effect.set();
        Click(sheet.Item(IDOK));
        // The sheet closes only if it accepts the values; otherwise its messages explain the
        // failure.
        ASSERT_FALSE(sheet.Exists()) << fixture.recorder.messages;
    }

    // In a monochrome cursor, a mask bit of 0 with a pixel bit of 1 is white. 32 numbers of 32
    // bits make a solid white square of 32 x 32, which Has(Colors::White) can find.
    const std::array<uint32_t, 32> mask{}, pixels = [] {
        std::array<uint32_t, 32> white;
        white.fill(~0u);
        return white;
    }();
    // Must be declared after mask and pixels, because members are initialised in this order. The
    // hot spot is the centre.
    const CIcon cursor{CreateCursor(GetModuleHandleW(nullptr), 16, 16, 32, 32, mask.data(), pixels.data())};
};

// A separate type, so that the test without an effect runs once and not for each parameter.
struct SettingsEffectOf : SettingsEffects, testing::WithParamInterface<SettingsEffect>
{
};

} // namespace

TEST_F(SettingsEffects, AreNotVisibleWithoutTheirControls)
{
    // Shows that the checks can fail. A check that is already true with the usual settings would
    // prove nothing about its control.
    Record(nullptr, [](const CString& kind, const Outcome& film) {
        for (const SettingsEffect& effect : Effects)
            EXPECT_FALSE(effect.isVisible(film)) << effect.name << ", " << kind;
    });
}

TEST_P(SettingsEffectOf, AControlChangesRecordingsAndFilms)
{
    Record(&GetParam(), [](const CString& kind, const Outcome& film) {
        EXPECT_TRUE(GetParam().isVisible(film)) << GetParam().name << ", " << kind;
    });
}

INSTANTIATE_TEST_SUITE_P(Every, SettingsEffectOf, testing::ValuesIn(Effects), [](const auto& info) {
    CString name = info.param.name;
    // Test names may contain only letters and digits here: "Show text" becomes "Showtext". The
    // cast is needed because isalnum doesn't accept negative values.
    std::erase_if(name, [](char letter) { return !std::isalnum(uint8_t(letter)); });
    return name;
});
