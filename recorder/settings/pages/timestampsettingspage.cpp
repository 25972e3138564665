#include "recorder/settings/pages/timestampsettingspage.h"

#include "recfile/overlays/captionparts.h"
#include "recorder/settings/configblocks.h"
#include "recorder/settings/resource.h"

namespace {
constexpr PlacementControls Controls{IDC_TIME_X,      IDC_TIME_Y,       IDC_TIME_WIDTH,
                                     IDC_TIME_HEIGHT, IDC_TIME_PRESETS, IDC_PREVIEW};
}

TimestampSettingsPage::TimestampSettingsPage(RecorderSettings& settings)
    : SettingsPageBase(IDD_TIMESTAMP_PAGE, settings)
{
    Field(IDC_SHOW_TIME, &showTime);
    Field(IDC_TIME_FILL, &fillBackground);
    const std::pair<int, double*> numbers[] = {{Controls.x, &placement.x},
                                               {Controls.y, &placement.y},
                                               {Controls.width, &placement.width},
                                               {Controls.height, &placement.height}};
    for (const auto& [id, number] : numbers) {
        Field(id, number, 0, 100);
        OnControl(id, EN_CHANGE, &CWnd::Invalidate);
    }
    Control(IDC_TIME_BACKGROUND, background);
    OnCommand(IDC_SHOW_TIME, &TimestampSettingsPage::EnableControls);
    OnCommand(IDC_TIME_FILL, &TimestampSettingsPage::EnableControls);
    OnCommand(IDC_TIME_FONT, &TimestampSettingsPage::SetFont);
    OnControl(Controls.presets, CBN_SELCHANGE, &TimestampSettingsPage::TakePreset);
    OnMessage(UWM_COLOR_ACCEPTED, &CWnd::Invalidate);
}

void TimestampSettingsPage::LoadSettings()
{
    const TimeStampStyle& stamp = settings.timeStamp;
    showTime = settings.showTime;
    placement = PlacementOfTenths(stamp.x, stamp.y, stamp.width, stamp.height);
    font = {stamp.font, stamp.textColor};
    background.SetColor(stamp.backgroundColor);
    fillBackground = stamp.fillBackground;
    Controls.FillPresets(*this);
}

bool TimestampSettingsPage::SaveSettings()
{
    settings.showTime = showTime;
    settings.timeStamp = {Tenths(placement.x),      Tenths(placement.y), Tenths(placement.width),
                          Tenths(placement.height), font.font,           font.color,
                          background.GetColor(),    fillBackground};
    return settings.SaveShowTimeSettings() && WriteConfigBlock(settings.BlocksPath(), settings.timeStamp);
}

void TimestampSettingsPage::EnableControls()
{
    const bool shown = IsChecked(IDC_SHOW_TIME);
    EnableItems({Controls.x, Controls.y, Controls.width, Controls.height, Controls.presets, IDC_TIME_FONT,
                 IDC_TIME_FILL},
                shown);
    background.Enable(shown && IsChecked(IDC_TIME_FILL));
    Invalidate();
}

void TimestampSettingsPage::TakePreset()
{
    Controls.TakePreset(*this);
}

void TimestampSettingsPage::SetFont()
{
    font = ChooseFontFrom(*this, font).value_or(font);
    Invalidate();
}

void TimestampSettingsPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    const CRect place = Controls.PaintPreview(*this, dc);
    if (!IsChecked(IDC_SHOW_TIME)) return;
    const char* const sample = "Time";
    const CRect box = BoxForText(place, dc.TextSize(sample), ItemRect(*this, Controls.preview).Shrunk(1));
    if (IsChecked(IDC_TIME_FILL)) dc.FillSolidRect(box, background.GetColor() & 0xFFFFFF);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, font.color);
    dc.DrawText(sample, box, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}
