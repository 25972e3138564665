#include "editor/dialogs/lab/labdialog.h"

#include "audio/wav/wavclip.h"
#include "audio/wav/wavfiles.h"
#include "common/drawing/images.h"
#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "editor/dialogs/lab/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "skin/itemrect.h"

namespace {

constexpr char FirstSound[] = "\\media\\1_14s.wav", SecondSound[] = "\\media\\soundTest03_14.wav",
               PlayedSound[] = "\\test00.wav", OtherPlayedSound[] = "\\media\\pcmTest_00.wav",
               ChangedSound[] = "\\media\\playaudioTest.wav",
               Samples[] = "\\media\\AudioResample_Exam_01.dat";

// Draws the halo as text with a thick outline, first small and then enlarged.
void DrawTextWithHalo(const CDC& dc, const CRect& area, int emSize)
{
    using namespace Gdiplus;
    constexpr REAL Small = 0.2f;
    GraphicsPath path;
    const StringFormat format;
    for (const wchar_t* face : {L"Haettenschweiler", L"Arial", L"Tahoma"}) {
        const FontFamily family(face);
        if (path.GetPointCount() == 0 && family.GetLastStatus() == Ok)
            path.AddString(L"This is a test.", -1, &family, FontStyleRegular, REAL(emSize), PointF(),
                           &format);
    }

    Bitmap halo(area.Width() / 5, area.Height() / 5);
    {
        Graphics small(&halo);
        small.SetSmoothingMode(SmoothingModeAntiAlias);
        const Matrix shrink(Small, 0, 0, Small, -Small, -Small);
        small.SetTransform(&shrink);
        Pen blue(Color(0, 0, 255), 10);
        blue.SetLineJoin(LineJoinRound);
        const SolidBrush yellow(Color(255, 255, 0));
        small.DrawPath(&blue, &path);
        small.FillPath(&yellow, &path);
    }

    dc.FillSolidRect(area, 0);
    Graphics graphics(dc);
    graphics.SetClip(GdiplusRect(area));
    graphics.SetSmoothingMode(SmoothingModeAntiAlias);
    graphics.SetInterpolationMode(InterpolationModeHighQualityBicubic);
    graphics.TranslateTransform(REAL(area.left + emSize / 2), REAL(area.top + emSize / 2));
    graphics.DrawImage(&halo, 0, 0, int(halo.GetWidth()) * 5, int(halo.GetHeight()) * 5);
    const SolidBrush grey(Color(128, 128, 128)), red(Color(255, 0, 0));
    graphics.TranslateTransform(3, 3);
    graphics.FillPath(&grey, &path);
    graphics.TranslateTransform(-3, -3);
    graphics.FillPath(&red, &path);
}

void Report(bool done, const char* text)
{
    done ? AfxMessageBox(text) : AfxMessageBox(IDS_IT_FAILED);
}

} // namespace

LabDialog::LabDialog(HWND parent, CString root) : SkinDialog(IDD_LAB, parent), root(std::move(root))
{
    title = "Lab";
    showBottomBand = false;
    OnCommand(IDC_LAB_TEXT, &LabDialog::Invalidate);
    OnCommand(IDC_LAB_MIX, &LabDialog::MixAudio);
    for (const int button : {IDC_LAB_PLAY, IDC_LAB_PLAY_2})
        OnCommandRange(button, button, &LabDialog::PlayAudio);
    OnCommand(IDC_LAB_HEADER, &LabDialog::SetAudioHeader);
}

// Disables the buttons whose files are missing.
bool LabDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    const std::pair<int, CStringArray> needs[]{{IDC_LAB_MIX, {FirstSound, SecondSound}},
                                               {IDC_LAB_PLAY, {PlayedSound}},
                                               {IDC_LAB_PLAY_2, {OtherPlayedSound}},
                                               {IDC_LAB_HEADER, {ChangedSound, Samples}}};
    const auto exists = [this](const CString& name) { return FileExists(root + name); };
    for (const auto& [button, files] : needs) EnableWindow(Item(button), std::ranges::all_of(files, exists));
    return true;
}

void LabDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    const CRect area = ItemRect(*this, IDC_LAB_AREA);
    if (RectVisible(dc, &area)) DrawTextWithHalo(dc, area, Scale(100));
}

void LabDialog::MixAudio()
{
    WavClip mix, other;
    const bool loaded = mix.Load(root + FirstSound) && other.Load(root + SecondSound);
    if (!loaded || mix.format != other.format) return Report(false, "");
    mix.data = WavFiles::MixBuffers({mix.data, other.data}, mix.format.bitsPerSample);
    Report(mix.Save(root + "\\media\\mixTest.wav"), "OK");
}

void LabDialog::PlayAudio(int button)
{
    const CString path = root + (button == IDC_LAB_PLAY ? PlayedSound : OtherPlayedSound);
    AudioBlock block;
    if (!WavFiles::LoadWavFileSplit(path, block) || !output.OpenOutput(block)) return Report(false, "");
    output.QueueBlock(std::move(block));
}

// Keeps the format of the file, but replaces its samples by those of another file.
void LabDialog::SetAudioHeader()
{
    const CString path = root + ChangedSound;
    WavClip clip;
    const bool loaded = clip.Load(path);
    clip.data = LoadFileToBuffer(root + Samples);
    Report(loaded && !clip.data.empty() && clip.Save(path), "OK.");
}
