#include "editor/dialogs/effects/effectpropertiesdialog.h"

#include "common/text/strings.h"
#include "editor/dialogs/effects/effectarea.h"
#include "editor/dialogs/effects/resource.h"
#include "editor/dialogs/pictures/besidepreview.h"
#include "editor/effects/frames/effectid.h"
#include "editor/effects/libraries.h"
#include "editor/resource.h"
#include "framework/typednumber.h"
#include "skin/itemrect.h"

namespace {

constexpr int Largest = 10000, FastestTenths = 5, SlowestTenths = 300;
constexpr double Shortest = 0.1, Longest = 24 * 3600; // seconds
constexpr int AreaFields[]{IDC_EFFECT_X, IDC_EFFECT_Y, IDC_EFFECT_WIDTH, IDC_EFFECT_HEIGHT};

int TenthsOf(const EffectEntry& entry)
{
    return Truncated(entry.durationMs / 100.0);
}

} // namespace

EffectPropertiesDialog::EffectPropertiesDialog(HWND parent, const DrawingLibraries& libraries,
                                               EffectEntry entry, ProjectContent content, int64_t ms)
    : SkinDialog(IDD_EFFECT_PROPERTIES, parent), entry(std::move(entry)),
      typeKey(libraries.effects.TypeKeyOf(this->entry.effectId)), content(std::move(content)), ms(ms),
      view(libraries)
{
    using Self = EffectPropertiesDialog;
    title = "Effect Properties";
    Control(IDC_EFFECT_DURATION_SLIDER, durationSlider);
    Field(IDC_EFFECT_DURATION, &seconds, Shortest, Longest);
    Field(IDC_EFFECT_X, &x, 0, Largest);
    Field(IDC_EFFECT_Y, &y, 0, Largest);
    Field(IDC_EFFECT_WIDTH, &width, 1, Largest);
    Field(IDC_EFFECT_HEIGHT, &height, 1, Largest);
    OnControl(IDC_EFFECT_NAME, EN_CHANGE, &Self::OnNameTyped);
    OnControl(IDC_EFFECT_DURATION, EN_CHANGE, &Self::OnDurationTyped);
    OnMessage(UWM_SLIDER_POSITION, &Self::OnDurationSlider);
    for (const int id : AreaFields) OnControl(id, EN_CHANGE, &Self::OnAreaTyped);
    OnMessage(UWM_CANVAS_RECT_CHANGED, &Self::OnAreaDragged);
    OnCommand(IDC_EFFECT_KEEP_ASPECT, &Self::OnKeepAspect);
    view.isForEffect = true;
    zoomPanel.onChange = [this] { OnZoomChanged(); };
}

bool EffectPropertiesDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    durationSlider.CreateThumb(IDB_SLIDER_THUMB, 6, 12);
    durationSlider.SetRange(FastestTenths, std::max(SlowestTenths, TenthsOf(entry)));
    const auto embed = [this](CDialog& part, int placeId) {
        part.Create(*this);
        part.Move(ItemRect(*this, placeId));
        SetWindowPos(part, Item(placeId), 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE); // sets the tab order
    };
    const bool isZoom = entry.effectId == EffectId::Zoom;
    if (isZoom) embed(zoomPanel, IDC_EFFECT_ZOOM_PLACE);
    embed(view, IDC_EFFECT_PICTURE_PLACE);
    view.ShowFrame(content, ms);
    view.enabled = EffectLibrary::UsesRect(entry.effectId);
    view.SetTitle(view.enabled ? "Drag the frame or its handles." : "This effect takes the whole picture.");
    for (const int id : AreaFields) EnableWindow(Item(id), view.enabled);
    EnableWindow(Item(IDC_EFFECT_KEEP_ASPECT), view.enabled);
    CheckDlgButton(*this, IDC_EFFECT_KEEP_ASPECT, isZoom && AreaOf(entry).Width() == AreaOf(entry).Height());
    OnKeepAspect();
    SetItemText(IDC_EFFECT_NAME, entry.label);
    ShowEntry();
    PlaceBesidePreview(*this);
    return true;
}

void EffectPropertiesDialog::OnOK()
{
    if (!UpdateData(true)) return;
    entry.label = Trim(ItemText(IDC_EFFECT_NAME));
    entry.durationMs = std::llround(seconds * 1000);
    SetArea(entry, PixelRect::At(x, y, width, height));
    EndDialog(IDOK);
}

void EffectPropertiesDialog::OnNameTyped()
{
    if (!IsTypingIn(IDC_EFFECT_NAME)) return;
    entry.label = Trim(ItemText(IDC_EFFECT_NAME));
    Changed();
}

void EffectPropertiesDialog::OnDurationTyped()
{
    const double typed = std::atof(PlainNumber(ItemText(IDC_EFFECT_DURATION)).c_str());
    if (!IsTypingIn(IDC_EFFECT_DURATION) || !(typed >= Shortest && typed <= Longest)) return;
    entry.durationMs = std::llround(typed * 1000);
    Changed();
}

LRESULT EffectPropertiesDialog::OnDurationSlider(WPARAM, LPARAM tenths)
{
    // A mere click on the thumb also sends its position, which may be rounded or at the end of the range.
    if (tenths == shownTenths) return 0;
    entry.durationMs = tenths * 100;
    Changed();
    return 0;
}

void EffectPropertiesDialog::OnAreaTyped()
{
    if (std::ranges::none_of(AreaFields, [this](int id) { return IsTypingIn(id); })) return;
    const auto typed = [this](int id) {
        return std::clamp(std::atoi(PlainNumber(ItemText(id)).c_str()), 0, Largest);
    };
    CSize size(typed(IDC_EFFECT_WIDTH), typed(IDC_EFFECT_HEIGHT));
    if (view.keepShape && IsTypingIn(IDC_EFFECT_WIDTH)) size.cy = size.cx;
    if (view.keepShape && IsTypingIn(IDC_EFFECT_HEIGHT)) size.cx = size.cy;
    if (size.cx == 0 || size.cy == 0) return;
    SetArea(entry, PixelRect::At(typed(IDC_EFFECT_X), typed(IDC_EFFECT_Y), size.cx, size.cy));
    Changed();
}

void EffectPropertiesDialog::OnAreaDragged()
{
    SetArea(entry, view.TakeRect());
    Changed();
}

void EffectPropertiesDialog::OnKeepAspect()
{
    view.keepShape = IsDlgButtonChecked(*this, IDC_EFFECT_KEEP_ASPECT);
}

void EffectPropertiesDialog::OnZoomChanged()
{
    SetZoomRate(entry, zoomPanel.rate);
    Changed();
}

void EffectPropertiesDialog::Changed()
{
    if (!typeKey.empty()) entry.effectName = typeKey;
    ShowEntry();
    if (onChange) onChange();
}

void EffectPropertiesDialog::ShowEntry()
{
    const HWND typing = showing ? nullptr : GetFocus();
    showing = true;
    const PixelRect area = AreaOf(entry);
    const std::pair<int, double> numbers[]{{IDC_EFFECT_DURATION, entry.durationMs / 1000.0},
                                           {IDC_EFFECT_X, area.left},
                                           {IDC_EFFECT_Y, area.top},
                                           {IDC_EFFECT_WIDTH, area.Width()},
                                           {IDC_EFFECT_HEIGHT, area.Height()}};
    for (const auto& [id, number] : numbers)
        if (Item(id) != typing) SetItemText(id, Format("%.10g", number));
    durationSlider.SetPosition(TenthsOf(entry));
    shownTenths = durationSlider.Position();
    if (view.enabled) view.ShowRect(FloatRect::Of(area));
    if (zoomPanel.Exists() && !IsChild(zoomPanel, typing)) {
        zoomPanel.rate = ZoomRateOf(entry);
        zoomPanel.tilt = entry.params.As<ZoomSettings>().tilt;
        zoomPanel.ShowValues();
    }
    showing = false;
}
