#include "spare/recorder/tools/web/webpagedialog.h"

#include "spare/recorder/tools/resource.h"

WebPageDialog::WebPageDialog(HWND parent) : SkinDialog(IDD_WEB_PAGE, parent)
{
    showBottomBand = false;
    OnMessage(WM_SIZE, &WebPageDialog::Layout);
}

bool WebPageDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    view.Create(*this, {}, IDC_WEB_PAGE);
    return true;
}

void WebPageDialog::Layout()
{
    if (!view.Exists()) return;
    CRect place = ClientRect();
    place.top = CaptionRect().bottom;
    view.Move(place.Shrunk(Scale(8)));
}
