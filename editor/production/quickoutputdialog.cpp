#include "editor/production/quickoutputdialog.h"

#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "editor/production/outputpaths.h"
#include "editor/production/ownformatparamspage.h"
#include "editor/production/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/filename.h"
#include "skin/itemrect.h"

namespace {

// Indexed by FormatMode.
constexpr struct
{
    const char *title, *extension;
} Modes[]{{"Pendrolix exe recording format (.exe)", ".exe"},
          {"Pendrolix AV format (.wqn)", ".wqn"},
          {"Flash file (.swf)", ".swf"}};

} // namespace

QuickOutputDialog::QuickOutputDialog(ExportSettings& settings, const ProjectContent& content, HWND parent)
    : SkinDialog(IDD_QUICK_OUTPUT, parent), settings(settings), content(content)
{
    title = Modes[size_t(settings.formatMode)].title;
    if (settings.formatMode == FormatMode::Swf)
        page = std::make_unique<SwfParamsPage>(settings);
    else
        page = std::make_unique<OwnFormatParamsPage>(settings, content);
    OnCommand(IDC_BROWSE_OUTPUT, &QuickOutputDialog::OnBrowse);
}

CString QuickOutputDialog::Extension() const
{
    return Modes[size_t(settings.formatMode)].extension;
}

bool QuickOutputDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    SetItemText(IDC_SAVE_TO, StandardOutputFolder() + "\\" + NewOutputName() + Extension());
    ShowPage(*this, *page);
    GrowBy(page->ClientRect().Height());
    SetFocus(Item(IDOK));
    return false;
}

void QuickOutputDialog::GrowBy(int height)
{
    for (const int id : {IDOK, IDCANCEL}) {
        const CRect rect = ItemRect(*this, id);
        MoveWindow(Item(id), rect.left, rect.top + height, rect.Width(), rect.Height(), FALSE);
    }
    const CRect rect = WindowRect().Moved(0, -height / 2);
    Move(CRect(rect.left, rect.top, rect.right, rect.bottom + height));
}

void QuickOutputDialog::OnBrowse()
{
    FileFilters formats{{title, "*" + Extension()}};
    if (settings.formatMode == FormatMode::Recording) formats.push_back({"Recording (.wqz)", "*.wqz"});
    const CString path = ChooseSaveFile(*this, formats);
    if (!path.empty()) SetItemText(IDC_SAVE_TO, browsedPath = path);
}

void QuickOutputDialog::OnOK()
{
    CString path = Trim(ItemText(IDC_SAVE_TO));
    // The recorder's files have another extension, but the same format.
    const bool isRecording = settings.formatMode == FormatMode::Recording && HasExtension(path, ".wqz");
    if (!isRecording) path = WithExtension(path, Extension());
    if (!CheckFileName(GetFileNameOfPath(path), IDS_NAME_NEEDED)) return;
    if (path.find('\\') == CString::npos) path = StandardOutputFolder() + "\\" + path;
    ExportSettings chosen = settings;
    chosen.outputPath = path;
    if (!page->Collect(chosen) || !CheckNotASource(content, chosen.outputPath)) return;
    if (chosen.outputPath != browsedPath && !MayReplace(chosen.outputPath)) return;
    settings = std::move(chosen);
    EndDialog(IDOK);
}
