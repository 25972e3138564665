#include "tests/skin/hosts.h"

#include <gdiplus.h>

#include "tests/support/picture.h"

TestHost::TestHost()
{
    // A sheet with a play mark, as large as the programs' own picture.
    auto picture = std::make_unique<Gdiplus::Bitmap>(32, 32, PixelFormat32bppARGB);
    Gdiplus::Graphics graphics(picture.get());
    graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
    const Gdiplus::SolidBrush sheet(Gdiplus::Color(118, 186, 222)), mark(Gdiplus::Color(255, 255, 255));
    graphics.FillEllipse(&sheet, 2, 2, 28, 28);
    const Gdiplus::Point triangle[]{{12, 9}, {24, 16}, {12, 23}};
    graphics.FillPolygon(&mark, triangle, 3);
    captionImage = std::move(picture);
    look.captionImage = captionImage.get();
    look.messageBox.ok = "Ok";
    look.messageBox.cancel = "Cancel";
    look.messageBox.yes = "Yes";
    look.messageBox.no = "No";
    look.progressWindow.cancelQuestion = "Are you sure to cancel the progress?";
    look.tooltipTemplate = IDD_TOOLTIP;
    look.commandListTemplate = IDD_COMMAND_LIST;
    look.pageTips = {"First page", "Previous page", "Next page", "Last page"};
}

TestHost::~TestHost() = default;

void TestHost::TakePicture(HWND window, const CString& picture) const
{
    ::TakePicture(window, (picture + "-" + name).c_str());
}

EditorHost::EditorHost()
{
    name = "editor";
    look.productName = "Vestrel Pro";
    look.messageBox.templateId = IDD_MESSAGE_BOX;
    look.messageBox.firstButton = IDC_MESSAGE_FIRST;
    look.messageBox.secondButton = IDC_MESSAGE_SECOND;
    look.messageBox.noTips = IDC_MESSAGE_NO_TIPS;
    look.progressWindow.templateId = IDD_PROGRESS;
    look.progressWindow.bar = IDC_PROGRESS_BAR;
    look.progressWindow.message = IDC_PROGRESS_MESSAGE;
    look.progressWindow.percent = IDC_PROGRESS_PERCENT;
    look.progressWindow.cancel = IDC_PROGRESS_CANCEL;
}

RecorderHost::RecorderHost()
{
    name = "recorder";
    look.productName = "Vestrel Recorder";
    // The light comes from below, and fine lines set off the bands.
    look.caption = {RGB(44, 44, 44), RGB(84, 84, 84)};
    look.bottomBandColor = RGB(52, 52, 52);
    look.bandLineColor = RGB(112, 112, 112);
    look.button = {RGB(132, 132, 132), RGB(84, 84, 84)};
    look.activeButton = {RGB(150, 150, 150), RGB(98, 98, 98)};
    look.progress = {RGB(144, 238, 144), RGB(84, 180, 90)};
    look.messageBox.templateId = IDD_RECORDER_MESSAGE_BOX;
    look.messageBox.firstButton = IDC_RECORDER_MESSAGE_FIRST;
    look.messageBox.secondButton = IDC_RECORDER_MESSAGE_SECOND;
    look.messageBox.noTips = IDC_RECORDER_MESSAGE_NO_TIPS;
    look.progressWindow.templateId = IDD_RECORDER_PROGRESS;
    look.progressWindow.bar = IDC_RECORDER_PROGRESS_BAR;
    look.progressWindow.message = IDC_RECORDER_PROGRESS_MESSAGE;
    look.progressWindow.percent = IDC_RECORDER_PROGRESS_PERCENT;
    look.progressWindow.cancel = IDC_RECORDER_PROGRESS_CANCEL;
}
