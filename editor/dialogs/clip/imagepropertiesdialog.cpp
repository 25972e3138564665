/*
 * Edits a clip inside a private copy of the project's sequence and shows the outcome beside the
 * settings. The rows, the grid and the two pages change `item`, which refers into that copy, and
 * report to Changed, which informs the owner and then draws the pictures again. The first tab
 * shows the uncut picture with the crop rectangle, and the others show the result. Choosing a
 * motion plays it once with a timer, until it ends or something else redraws the pictures.
 */
#include "editor/dialogs/clip/imagepropertiesdialog.h"

#include "editor/dialogs/clip/resource.h"
#include "editor/dialogs/pictures/besidepreview.h"
#include "editor/dialogs/pictures/clipscenes.h"
#include "editor/effects/libraries.h"
#include "editor/effects/pixels/bitmaps.h"
#include "editor/project/content/clipplaces.h"
#include "editor/resource.h"
#include "framework/resources.h"

namespace {

constexpr int TabWidth = 100, TabHeight = 28, Gap = 8, SettingsPercent = 53;
constexpr UINT_PTR MotionTimer = 1;
// In milliseconds, which allows up to 25 pictures per second.
constexpr UINT MotionPeriod = 40;

} // namespace

// The order of the members matters: `item` and `effects` refer into `content`, and the two pages
// receive parts of `item`, so `content` must be initialized first. `firstCrop` is a copy and keeps
// the crop from the opening of the dialog while `item` changes.
ImagePropertiesDialog::ImagePropertiesDialog(const DrawingLibraries& libraries, const Sequence& sequence,
                                             Element clip, int64_t ms)
    : SkinDialog(IDD_IMAGE_PROPERTIES), libraries(libraries), content{sequence}, clip(clip),
      item(*content.sequence.GetItem(clip.track, clip.index)), firstCrop(item.pictureProps.crop),
      effects(content.sequence.tracks[clip.track].effectSet), ms(ms),
      maskPage(libraries.masks, item.pictureSettings.mask, [this] { Changed(); }),
      pipPage(
          item.pictureSettings, [this] { Changed(); },
          [this] { return cropView.Frame() ? ToBitmap(*cropView.Frame()) : nullptr; }),
      cropView(libraries), resultView(libraries)
{
    title = LoadText(IDS_TITLE_VIDEO_SETTINGS);
    Control(IDC_IMAGE_TABS, tabs);
    OnNotify(IDC_IMAGE_TABS, TCN_SELCHANGE, &ImagePropertiesDialog::ShowTab);
    OnMessage(UWM_CANVAS_RECT_CHANGED, &ImagePropertiesDialog::OnCropped);
    OnMessage(WM_TIMER, &ImagePropertiesDialog::PlayMotion);
    frameRows.onChange = [this](int, bool) { Changed(); };
    motionGrid.onSelected = [this] { OnMotionChosen(); };
}

bool ImagePropertiesDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    CreateTabs();
    cropView.Create(*this);
    cropView.SetTitle(LoadText(IDS_CROP) + ":");
    cropView.ShowRect(item.pictureProps.crop);
    resultView.Create(*this);
    resultView.SetTitle("Preview:");
    // The result can't be edited, so the Tab key skips it.
    resultView.ChangeStyle(WS_TABSTOP, 0);
    for (const int id : {IDOK, IDCANCEL}) // the last ones in the tab order
        SetWindowPos(Item(id), HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
    Arrange();
    ShowTab();
    PlaceBesidePreview(*this);
    return true;
}

void ImagePropertiesDialog::CreateTabs()
{
    for (const int name : {IDS_TAB_VIDEO_FRAME, IDS_TAB_MOTION, IDS_TAB_BLUR, IDS_TAB_PIP})
        tabs.Add(LoadText(name));
    tabs.Send(TCM_SETITEMSIZE, 0, MAKELPARAM(Scale(TabWidth), Scale(TabHeight)));
    frameRows.Create(*this);
    AddFrameRows();
    motionGrid.Create(*this, IDC_MOTION_GRID);
    motionGrid.Fill(libraries.motions.entries);
    motionGrid.SelectKey(item.pictureSettings.motionName);
    maskPage.Create(*this);
    pipPage.Create(*this);
}

void ImagePropertiesDialog::AddFrameRows()
{
    PictureProperties& props = item.pictureProps;
    // FromStored in structurefile.cpp has the same ranges. It would limit other values when a project is
    // opened.
    frameRows.AddSliderRow("Rotate", 0, 360, &props.rotation);
    frameRows.AddSliderRow("Flip", 0, 2, &props.flip);
    frameRows.AddSliderRow("Contrast", -100, 100, &props.contrast);
    frameRows.AddSliderRow("Saturation", -100, 100, &props.saturation);
    frameRows.AddSliderRow("Brightness", -100, 100, &props.brightness);
    frameRows.AddSliderRow("Hue", -100, 100, &props.hue);
    frameRows.AddSliderRow("Transparency", 0, 100, &props.transparency);
}

void ImagePropertiesDialog::Arrange()
{
    // Only shows the tabs of the control and the line below them.
    CRect strip = tabs.RectInParent(), tab;
    tabs.Send(TCM_GETITEMRECT, 0, LPARAM(&tab));
    strip.bottom = strip.top + tab.bottom + 1;
    tabs.Move(strip);

    CRect settings(strip.left, strip.bottom + Scale(Gap), strip.right, BottomBandRect().top - Scale(Gap));
    CRect picture = settings;
    // With a width of 800 at 96 dpi, the settings get 424 and the picture starts 8 further right,
    // at 432. Both views get the same place, as ShowTab shows one at a time.
    settings.right = settings.left + settings.Width() * SettingsPercent / 100;
    picture.left = settings.right + Scale(Gap);
    for (CWnd* page : Pages()) page->Move(settings);
    motionGrid.Place(settings);
    cropView.Move(picture);
    resultView.Move(picture);
}

void ImagePropertiesDialog::ShowTab()
{
    // The index counts the tabs in the order of CreateTabs, which Pages must match. Without a
    // selection, the first page is shown.
    const CWnd* const chosen = Pages()[std::max(tabs.Selected(), 0)];
    for (CWnd* page : Pages()) page->Show(page == chosen);
    cropView.Show(chosen == &frameRows);
    resultView.Show(chosen != &frameRows);
    ShowPictures();
}

void ImagePropertiesDialog::OnCropped()
{
    item.pictureProps.crop = cropView.TakeRect();
    Changed();
}

void ImagePropertiesDialog::OnMotionChosen()
{
    item.pictureSettings.motionName = motionGrid.SelectedKey();
    // An offset belongs to the motion that was replaced, so the new one starts with 0.
    item.motionOffsetMs = 0;
    // Must come before SetTimer, because it leads to ShowPictures, which stops the timer.
    Changed();
    motionStart = GetTickCount64();
    SetTimer(*this, MotionTimer, MotionPeriod, nullptr);
}

void ImagePropertiesDialog::PlayMotion()
{
    // The position comes from the elapsed time and not from the number of timer messages, so late
    // messages skip pictures but don't slow the motion down.
    const int64_t played = int64_t(GetTickCount64() - motionStart);
    // A clip shorter than the motion ends the playing at its own length. ShowPictures then stops
    // the timer and returns to the picture at `ms`.
    if (played >= std::min<int64_t>(overlayMotionMs, item.lengthMs)) return ShowPictures();
    resultView.ShowFrame(ContentWithShapeOfCrop(), item.startMs + played);
}

void ImagePropertiesDialog::Changed()
{
    // The owner goes first, because it may replace the effects through ShowEffects, and the
    // pictures should be drawn with the moved ones.
    if (onChange) onChange();
    ShowPictures();
}

void ImagePropertiesDialog::ShowPictures()
{
    // Any redraw ends a motion that is playing, also when the user changes the tab. Otherwise the
    // next timer message would draw over the still picture.
    KillTimer(*this, MotionTimer);
    // The picture is cropped before it is rotated, and the colour key is applied to the original colours.
    TimelineItem uncut = item;
    // Only the copy loses its crop, rotation and flip; the settings in `item` remain.
    uncut.pictureProps.crop = {};
    uncut.pictureProps.rotation = uncut.pictureProps.flip = 0;
    KeepShapeOfCrop(content.sequence, clip.track, uncut, firstCrop);
    cropView.ShowFrame(ClipAlone(content.sequence, uncut), ms);
    // On the first tab the result is hidden, so it isn't drawn. ShowTab calls this method again
    // when another tab is chosen.
    if (tabs.Selected() > 0) resultView.ShowFrame(ContentWithShapeOfCrop(), ms);
}

ProjectContent ImagePropertiesDialog::ContentWithShapeOfCrop() const
{
    ProjectContent shown = content;
    // Finds the clip again by its track and index, because `item` refers to `content` and not to
    // this copy.
    KeepShapeOfCrop(shown.sequence, clip.track, shown.sequence.tracks[clip.track].items[clip.index],
                    firstCrop);
    return shown;
}
