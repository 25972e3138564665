#include "spare/editor/panels/titlecliplibrarypage.h"

#include <shlobj.h>

#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/paths.h"
#include "spare/editor/dialogs/titleclipeditordialog.h"
#include "spare/editor/panels/resource.h"
#include "editor/places.h"
#include "editor/project/files/companionfiles.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/filename.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "skin/lists/listrows.h"
#include "spare/skin/listrows.h"

namespace {

CString ClipFolder()
{
    return Places().writableFolder + "\\Datas\\TitleClips";
}

CString ClipPath(const CString& name)
{
    return ClipFolder() + "\\" + name + ".tcl";
}

// Writes a caption file with one caption. The path of its background picture follows at the end.
bool WriteClip(const TitleClipEditorDialog& clip)
{
    const CaptionStyle style{
        .text = clip.text,
        .font = FromLogFont(clip.font),
        .displayRect{float(clip.x), float(clip.y), float(clip.width), float(clip.height)},
        .textColor = clip.textColor,
        .backColor = int32_t(clip.backColor),
        .align = clip.align};
    SHCreateDirectoryExW(nullptr, Wide(ClipFolder()).c_str(), nullptr);
    return ReplaceWholeFile(ClipPath(clip.name),
                            StoreCaptionList({{.startMs = -1, .style = style}}) + clip.backImagePath);
}

bool ReadClip(const CString& name, TitleClipEditorDialog& clip)
{
    const CString bytes = ReadWholeFile(ClipPath(name)).value_or("");
    const std::vector<CaptionItem> captions = SalvageCaptionList(bytes);
    if (captions.empty()) return false;
    const CaptionStyle& style = captions[0].style;
    clip.name = name;
    clip.text = style.text;
    clip.font = ToLogFont(style.font);
    clip.x = int(style.displayRect.x);
    clip.y = int(style.displayRect.y);
    clip.width = int(style.displayRect.width);
    clip.height = int(style.displayRect.height);
    clip.textColor = style.textColor;
    clip.backColor = COLORREF(style.backColor);
    clip.align = style.align;
    clip.backImagePath = bytes.substr(std::min(StoreCaptionList(captions).size(), bytes.size()));
    return true;
}

} // namespace

TitleClipLibraryPage::TitleClipLibraryPage() : SkinDialog(IDD_TITLE_CLIPS)
{
    noCaption = true;
    Control(IDC_TITLES_LIST, list);
    OnCommand(IDC_TITLES_NEW, &TitleClipLibraryPage::NewClip);
    OnCommand(IDC_TITLES_EDIT, &TitleClipLibraryPage::EditClip);
    OnNotify(IDC_TITLES_LIST, NM_DBLCLK, &TitleClipLibraryPage::EditClip);
    OnCommand(IDC_TITLES_DELETE, &TitleClipLibraryPage::DeleteClip);
    OnMessage(WM_SIZE, &TitleClipLibraryPage::OnSize);
}

bool TitleClipLibraryPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    list.Send(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_GRIDLINES | LVS_EX_FULLROWSELECT);
    list.AddColumn(LoadText(IDS_COLUMN_NAME), Scale(400));
    list.CreateScrollBars();
    list.ShowWithVerticalBar();
    for (const CString& file : ListFilesInFolder(ClipFolder(), "*.tcl"))
        list.AddRow({GetFileTitleOfPath(file)});
    return true;
}

void TitleClipLibraryPage::OnSize()
{
    CRect rect = list.RectInParent();
    rect.right = ClientRect().right - Scale(15 + SkinScrollBar::BarSize);
    rect.bottom = ClientRect().bottom - Scale(15);
    list.Move(rect);
}

void TitleClipLibraryPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    list.PaintHeaderStrip(dc);
}

int TitleClipLibraryPage::SelectedRow() const
{
    if (list.Selected() < 0) AfxMessageBox(IDS_SELECT_AN_ITEM);
    return list.Selected();
}

void TitleClipLibraryPage::NewClip()
{
    TitleClipEditorDialog editor(*this);
    EditAndStore(editor, {});
}

void TitleClipLibraryPage::EditClip()
{
    const int row = SelectedRow();
    if (row < 0) return;
    const CString name = list.CellText(row, 0);
    TitleClipEditorDialog editor(*this);
    if (!ReadClip(name, editor)) {
        AfxMessageBox(IDS_IT_FAILED);
        return;
    }
    EditAndStore(editor, name);
}

// If storing fails, opens the editor again with the same content.
void TitleClipLibraryPage::EditAndStore(TitleClipEditorDialog& editor, const CString& oldName)
{
    const int oldRow = oldName.empty() ? -1 : FindListItem(list, oldName, true);
    while (editor.DoModal() == IDOK) {
        if (!CheckFileName(editor.name, IDS_NAME_NEEDED)) continue;
        int row = FindListItem(list, editor.name, true);
        if (row >= 0 && row != oldRow && AfxMessageBox(IDS_FILE_EXISTS, MB_YESNO) != IDYES) continue;
        if (!WriteClip(editor)) {
            AfxMessageBox(IDS_IT_FAILED);
            continue;
        }
        if (oldRow >= 0 && oldRow != row && ForceDeleteFile(ClipPath(oldName))) list.RemoveRow(oldRow);
        row = FindListItem(list, editor.name, true);
        if (row < 0) row = list.InsertRow(std::max(oldRow, 0), {editor.name});
        return SelectListRow(row, list);
    }
}

void TitleClipLibraryPage::DeleteClip()
{
    const int row = SelectedRow();
    if (row < 0) return;
    const CString path = ClipPath(list.CellText(row, 0));
    if (FileExists(path) && !ForceDeleteFile(path)) {
        AfxMessageBox(IDS_IT_FAILED);
        return;
    }
    list.RemoveRow(row);
}
