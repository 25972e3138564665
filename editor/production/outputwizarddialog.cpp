/*
 * Leads through the steps of kind, settings and production, with one child page visible at a time.
 * GoTo is where the step changes: it swaps the pages and updates the buttons, the title band and
 * the focus. When the second step is left, the page of the chosen kind fills the settings, which
 * are then handed to the production page. That page calls back when its state changes, so that the
 * buttons follow, and when it has finished, which closes the wizard.
 */
#include "editor/production/outputwizarddialog.h"

#include "editor/places.h"
#include "editor/production/disc/dvdauthoringjob.h"
#include "editor/production/disc/dvdpage.h"
#include "editor/production/upload/uploadpage.h"
#include "editor/production/outputformatpage.h"
#include "editor/production/resource.h"
#include "editor/project/timelineproject.h"
#include "editor/resource.h"
#include "framework/font.h"
#include "framework/resources.h"
#include "recfile/data/datafiles.h"
#include "skin/itemrect.h"
#include "skin/painting/smooth.h"
#include "skin/skinhost.h"

namespace {

constexpr int GapBelowTitle = 14, MarkSize = 22, MarkGap = 18;

std::vector<OutputKind> KindsOf(const auto& pages)
{
    std::vector<OutputKind> kinds;
    for (const auto& [kind, page] : pages) kinds.push_back(kind);
    return kinds;
}

} // namespace

// Only the kinds that have a page here are offered in the first step.
OutputWizardDialog::KindPages OutputWizardDialog::MakeKindPages(const TimelineProject& project,
                                                                bool withUpload)
{
    KindPages pages;
    for (const OutputKind kind : {OutputKind::File, OutputKind::Device})
        pages[kind] = std::make_unique<OutputFormatPage>(kind, project.Content());
    if (withUpload) pages[OutputKind::Upload] = std::make_unique<UploadPage>();
    if (DvdAuthoringJob::IsAvailable())
        pages[OutputKind::Disk] = std::make_unique<DvdPage>(project.Content());
    return pages;
}

// The first step is built from the keys of kindPages, so kindPages must stay declared before
// kindPage.
OutputWizardDialog::OutputWizardDialog(TimelineProject& project, const DrawingLibraries& libraries,
                                       HWND parent, bool withUpload)
    : SkinDialog(IDD_OUTPUT_WIZARD, parent), kindPages(MakeKindPages(project, withUpload)),
      kindPage(KindsOf(kindPages)), productionPage(project, libraries)
{
    title = LoadText(IDS_TITLE_OUTPUT);
    OnCommand(IDC_WIZARD_PREV, &OutputWizardDialog::OnPrev);
    OnCommand(IDC_WIZARD_NEXT, &OutputWizardDialog::OnNext);
    OnCommand(IDC_WIZARD_EXIT, &OutputWizardDialog::OnCancel);
    productionPage.onStartOrStop = [this] { ShowButtons(); };
    productionPage.onFinished = [this] { EndDialog(IDOK); };
}

bool OutputWizardDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    // The titles must be loaded before they are painted. StepTitle uses the step or the kind as an
    // index into these lines.
    LoadDataFileStrings(Places().programFolder + "\\outtitles.dat", "\r\n", stepTitles);
    LoadDataFileStrings(Places().programFolder + "\\outtitles01.dat", "\r\n", kindTitles);
    GoTo(KindStep);
    // False keeps the focus that GoTo has just set.
    return false;
}

// Title band.

void OutputWizardDialog::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    const SkinLook& look = SkinHost::Get().Look();
    const CRect page = ItemRect(*this, IDC_PAGE_PLACE);
    const CRect band(1, CaptionRect().bottom, ClientRect().right - 1, page.top - Scale(GapBelowTitle));
    if (!RectVisible(dc, &band)) return;
    dc.FillSolidRect(band, look.bottomBandColor);
    const CRect inside(page.left, band.top, page.right, band.bottom);
    SetBkMode(dc, TRANSPARENT);
    PaintStepMarks(dc, inside);
    const CFont large = MakeFont({.points = 13}, int(GetDpiForWindow(*this)));
    const SelectGuard font(dc, large);
    SetTextColor(dc, look.titleColor);
    dc.DrawText(StepTitle(), inside, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

CString OutputWizardDialog::StepTitle() const
{
    // The second step has a title for each kind, so its line is the kind instead of the step. If a
    // title file is missing or too short, the band stays without text.
    const CStringArray& titles = step == SettingsStep ? kindTitles : stepTitles;
    const size_t line = step == SettingsStep ? size_t(kindPage.kind) : size_t(step);
    return line < titles.size() ? titles[line] : CString();
}

// Draws a numbered circle for each step. The completed ones are highlighted.
void OutputWizardDialog::PaintStepMarks(const CDC& dc, const CRect& band) const
{
    const SkinLook& look = SkinHost::Get().Look();
    const int size = Scale(MarkSize), gap = Scale(MarkGap), middle = band.Center().y;
    for (int i = 0; i < StepCount; ++i) {
        // Counts from the right edge. With a size of 22, a gap of 18 and a right edge of 400, the
        // three circles end at 320, 360 and 400.
        const int right = band.right - (StepCount - 1 - i) * (size + gap);
        const CRect disc(CPoint(right - size, middle - size / 2), CSize(size, size));
        const COLORREF color = i <= step ? look.accentColor : look.button.bottom;
        // The line to the left of a circle has the circle's colour, so it lights up when that step
        // is reached. The first circle has none.
        if (i > 0)
            dc.FillSolidRect(CRect(disc.left - gap, middle - Scale(1), disc.left, middle + Scale(1)), color);
        SmoothGraphics(dc, disc).FillRoundRect(disc, size / 2, {color, color});
        SetTextColor(dc, i <= step ? look.bandLineColor : look.staticTextColor);
        dc.DrawText(std::to_string(i + 1), disc, DT_SINGLELINE | DT_VCENTER | DT_CENTER);
    }
}

// Steps.

void OutputWizardDialog::OnPrev()
{
    // During a production, going back would hide the page with its progress and its button for
    // stopping.
    if (step != KindStep && !productionPage.IsRunning()) GoTo(step - 1);
}

void OutputWizardDialog::OnNext()
{
    if (step == ProductionStep) return;
    if (step == SettingsStep) {
        ExportSettings chosen{.kind = kindPage.kind};
        // Collect may show a message box, during which other input can be handled, so the step is
        // checked again before going on. It fills a local object, so that a refused page leaves
        // the earlier settings untouched.
        if (!kindPages.at(chosen.kind)->Collect(chosen) || step != SettingsStep) return;
        settings = std::move(chosen);
    }
    GoTo(step + 1);
}

void OutputWizardDialog::GoTo(int newStep)
{
    // This must come before the step changes, because CurrentPage depends on it. On the first
    // call, no page has a window yet.
    if (CurrentPage().Exists()) CurrentPage().Show(false);
    step = newStep;
    ShowPage(*this, CurrentPage());
    // ShowPage has to come first, because it creates the window whose controls are filled here.
    if (step == ProductionStep) productionPage.Prepare(settings);
    ShowButtons();
    Invalidate();
    const HWND focus =
        step == ProductionStep ? productionPage.Item(IDC_START_PRODUCTION) : Item(IDC_WIZARD_NEXT);
    // Unlike SetFocus, this message also updates the default button of the dialog.
    Send(WM_NEXTDLGCTL, WPARAM(focus), TRUE);
}

CDialog& OutputWizardDialog::CurrentPage()
{
    if (step == KindStep) return kindPage;
    if (step == ProductionStep) return productionPage;
    return *kindPages.at(kindPage.kind);
}

void OutputWizardDialog::ShowButtons()
{
    // Hidden buttons are disabled too, because their access keys would otherwise still work.
    // Called at each change of step and whenever the production page reports a new state.
    for (const auto& [id, shown] :
         {std::pair(IDC_WIZARD_PREV, step != KindStep && !productionPage.IsRunning()),
          std::pair(IDC_WIZARD_NEXT, step != ProductionStep)}) {
        ShowWindow(Item(id), shown ? SW_SHOW : SW_HIDE);
        EnableWindow(Item(id), shown);
    }
}

// Otherwise, the wizard would get the commands of a page's buttons. Enter presses them, except for the check
// boxes and tiles, from which it goes on. It never stops a production.
bool OutputWizardDialog::PreTranslateMessage(MSG& message)
{
    if (message.message != WM_KEYDOWN || message.wParam != VK_RETURN) return false;
    if (!IsChild(CurrentPage(), message.hwnd) || !IsClass(message.hwnd, L"Button")) return false;
    // Push buttons answer with one of these two flags, check boxes and radio buttons with neither.
    const bool isPushed =
        SendMessageW(message.hwnd, WM_GETDLGCODE, 0, 0) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
    // In the first step, Enter goes on from whatever button has the focus. In the second, a push
    // button such as one for browsing is pressed instead, by sending its command to its own
    // parent. While a production runs, the key is swallowed.
    if (step == KindStep || (step != ProductionStep && !isPushed))
        OnNext();
    else if (!productionPage.IsRunning())
        SendMessageW(GetParent(message.hwnd), WM_COMMAND, GetDlgCtrlID(message.hwnd), LPARAM(message.hwnd));
    return true;
}

void OutputWizardDialog::OnCancel()
{
    // MayLeave asks the user if a production is running, so the wizard can stay open.
    if (productionPage.MayLeave()) EndDialog(IDCANCEL);
}
