#include "tests/skin/hosts.h"

#include <gdiplus.h>

#include "recorder/app/recorderlook.h"
#include "tests/support/picture.h"

TestHost::TestHost()
{
    // Draws a sheet with a play symbol, in the size of the programs' picture.
    auto picture = std::make_unique<Gdiplus::Bitmap>(32, 32, PixelFormat32bppARGB);
    Gdiplus::Graphics graphics(picture.get());
    graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
    const Gdiplus::SolidBrush sheet(Gdiplus::Color(118, 186, 222)), mark(Gdiplus::Color(255, 255, 255));
    graphics.FillEllipse(&sheet, 2, 2, 28, 28);
    const Gdiplus::Point triangle[]{{12, 9}, {24, 16}, {12, 23}};
    graphics.FillPolygon(&mark, triangle, 3);
    captionImage = std::move(picture);
    look.captionImage = captionImage.get();
    look.messageBox = {IDD_MESSAGE_BOX,
                       IDC_MESSAGE_FIRST,
                       IDC_MESSAGE_SECOND,
                       IDC_MESSAGE_NO_TIPS,
                       "OK",
                       "Cancel",
                       "Yes",
                       "No"};
    look.progressWindow = {IDD_PROGRESS,         IDC_PROGRESS_BAR,    IDC_PROGRESS_MESSAGE,
                           IDC_PROGRESS_PERCENT, IDC_PROGRESS_CANCEL, "Are you sure you want to cancel?"};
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
}

RecorderHost::RecorderHost()
{
    name = "recorder";
    look.productName = "Vestrel Recorder";
    SetRecorderColors(look);
}
