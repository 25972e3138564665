/*
 * Lets the user pick a webcam and watch it live before anything is stored. Selecting a row starts
 * the camera and empties the resolution list; a timer then calls Follow, which shows the newest
 * picture and fills that list once the camera has reported its sizes. The choices stay in members
 * until OnOK writes them to the parameters. The rows of the list, names and device share one
 * index, so they must stay in step.
 */
#include "audio/camera/cameraselectdialog.h"

#include "audio/camera/resource.h"
#include "common/system/waiting.h"
#include "framework/app.h"
#include "skin/windows/askwithcancel.h"

CameraSelectDialog::CameraSelectDialog(CaptureParams& params, const CString& caption, HWND parent)
    : SkinDialog(IDD_CAMERA_SELECT, parent), params(params), quality(std::clamp(params.webcamQuality, 0, 2)),
      withSound(params.webcamAudio)
{
    title = caption;
    Control(IDC_CAMERA_LIST, list);
    Control(IDC_CAMERA_RESOLUTION, resolutions);
    Control(IDC_CAMERA_VIEW, view);
    Choice(IDC_CAMERA_QUALITY, quality);
    Field(IDC_CAMERA_SOUND, &withSound);
    OnNotify(IDC_CAMERA_LIST, LVN_ITEMCHANGED, &CameraSelectDialog::TakeSelectedRow);
    OnCommand(IDC_CAMERA_PREVIEW, &CameraSelectDialog::Preview);
    OnMessage(WM_TIMER, &CameraSelectDialog::Follow);
}

bool CameraSelectDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    if (!offersSound) ShowWindow(Item(IDC_CAMERA_SOUND), SW_HIDE);
    FillList();
    int chosen = params.webcamDevice;
    const auto isChosen = [&](int row) {
        return row >= 0 && row < list.Count() &&
               (params.webcamName.empty() || names[row] == params.webcamName);
    };
    // The stored index may be stale, as devices come and go. If the name isn't found either,
    // chosen equals the row count, and isChosen rejects it.
    if (!isChosen(chosen)) chosen = int(std::ranges::find(names, params.webcamName) - names.begin());
    if (params.webcamWidth > 0 && isChosen(chosen)) Choose(chosen, {params.webcamWidth, params.webcamHeight});
    Follow();
    SetTimer(*this, 1, CameraView::Period, nullptr);
    return true;
}

void CameraSelectDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    list.PaintHeaderStrip(dc);
}

void CameraSelectDialog::FillList()
{
    list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    list.CreateScrollBars();
    list.ShowWithVerticalBar();
    const int number = Scale(40), rest = list.ClientRect().Width() - number;
    list.AddColumn("No.", number);
    list.AddColumn("Name", rest / 2);
    list.AddColumn("Description", rest - rest / 2);
    // A driver may not respond.
    const auto found = AskWithCancel("Searching for webcams ...", WebcamCapture::ListVideoDevices);
    for (const WebcamCapture::Device& entry : found.value_or(std::vector<WebcamCapture::Device>())) {
        list.AddRow({Format("%d", list.Count() + 1), entry.name, entry.description});
        names.push_back(entry.name);
    }
}

void CameraSelectDialog::TakeSelectedRow()
{
    // Selecting a row in Choose may raise this notification again. Choose has set device by then,
    // so the call ends here.
    if (list.Selected() < 0 || list.Selected() == device) return;
    Choose(list.Selected(), {});
    // Fetches the sound check box first, because the second UpdateData writes the fields back to
    // the controls.
    UpdateData(true);
    quality = NormalQuality;
    UpdateData(false);
}

void CameraSelectDialog::Choose(int row, CSize size)
{
    device = row;
    list.Select(row);
    SetItemText(IDC_CAMERA_NUMBER, Format("%d", row + 1));
    // An empty list makes Follow ask for the sizes of the new camera.
    sizes.clear();
    resolutions.Clear();
    StartCamera(size);
}

void CameraSelectDialog::StartCamera(CSize size)
{
    camera.Start(device, {size});
    Follow();
}

// First selects the size that the camera currently uses.
void CameraSelectDialog::Follow()
{
    const WebcamCapture::State state = camera.GetState();
    const SharedCameraPicture picture = state == WebcamCapture::Running ? camera.Newest() : nullptr;
    view.ShowPicture(picture, !list.Count()                     ? DescribeCameraFault(WebcamCapture::NoCamera)
                              : device < 0                      ? "Please select a webcam."
                              : state == WebcamCapture::Opening ? "Starting the webcam ..."
                                                                : DescribeCameraFault(state));
    EnableWindow(Item(IDC_CAMERA_PREVIEW), device >= 0);
    // Fills the list only once per selected camera, so that the timer doesn't undo the user's
    // choice. Preview keeps the list for the same reason.
    if (!sizes.empty() || state == WebcamCapture::Opening) return;
    sizes = camera.FrameSizes();
    // Offers at least the size of the picture if the camera reports none.
    if (sizes.empty() && picture) sizes = {picture->Size()};
    for (const CSize size : sizes) {
        const int index = resolutions.Add(Format("%ld * %ld", size.cx, size.cy));
        // The first entry is selected provisionally, and a later match replaces it: with 640 *
        // 480, 1280 * 720 and a picture of 1280 * 720, index 1 wins.
        if (index == 0 ||
            size == (picture ? picture->Size() : CSize(params.webcamWidth, params.webcamHeight)))
            resolutions.Select(index);
    }
}

// Keeps the previous choice until the camera has reported its sizes.
CSize CameraSelectDialog::ChosenSize() const
{
    // An index of -1 turns into the largest size_t and fails the comparison.
    if (const size_t index = resolutions.Selected(); index < sizes.size()) return sizes[index];
    return params.webcamWidth > 0 ? CSize(params.webcamWidth, params.webcamHeight) : CameraFormat::UsualSize;
}

void CameraSelectDialog::OnOK()
{
    if (device < 0) {
        AfxMessageBox("Please select a webcam.");
        return;
    }
    UpdateData(true);
    const CSize size = ChosenSize();
    params.webcamDevice = device;
    params.webcamName = names[device];
    params.webcamWidth = size.cx;
    params.webcamHeight = size.cy;
    params.webcamQuality = quality;
    params.webcamAudio = withSound;
    // A recording may begin immediately, and needs the camera.
    camera.Stop();
    // The limit keeps a hanging driver from blocking the dialog forever.
    WaitWhilePainting(camera.Closed(), WebcamCapture::longestClose);
    EndDialog(IDOK);
}
