/*
 * Lets the user pick a file format or device, its settings, and the name and folder of the result.
 * The grid, the entries and their images share one index, from which Entry and SubPage derive the
 * current state. Choosing an item leads to OnFormatChosen, which shows either the lists on this
 * page, for catalogue formats, or one of two embedded pages. Collect checks name and folder, takes
 * the values from whichever of these is in use, and finally checks the output path.
 */
#include "editor/production/outputformatpage.h"

#include "common/files/filedialogs.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "editor/production/outputpaths.h"
#include "editor/production/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/filename.h"
#include "framework/resources.h"
#include "skin/painting/heading.h"
#include "skin/windows/askwithcancel.h"

namespace {

constexpr int GridHeight = 288;

// In the order of the lists in AdvancedSettings.
constexpr struct
{
    int list, label;
} Rows[]{{IDC_VIDEO_ENCODER, IDC_VIDEO_ENCODER_LABEL}, {IDC_FRAME_RATE, IDC_FRAME_RATE_LABEL},
         {IDC_RESOLUTION, IDC_RESOLUTION_LABEL},       {IDC_VIDEO_BITRATE, IDC_VIDEO_BITRATE_LABEL},
         {IDC_AUDIO_ENCODER, IDC_AUDIO_ENCODER_LABEL}, {IDC_SAMPLE_RATE, IDC_SAMPLE_RATE_LABEL},
         {IDC_CHANNELS, IDC_CHANNELS_LABEL},           {IDC_AUDIO_BITRATE, IDC_AUDIO_BITRATE_LABEL}};

// If the item means "as in the project", adds the project's value.
CString ItemText(size_t list, const CString& item, const Sequence& sequence)
{
    // Items that start with a number other than 0 are real values. For a rate of 0 in a project
    // with 30 fps, " (30 fps)" is added. Encoder names also give 0 but belong to other lists and
    // stay unchanged.
    if (atoi(item.c_str()) != 0) return item;
    if (list == AdvancedSettings::FrameRate) return item + Format(" (%.4g fps)", sequence.FrameRate());
    if (list != AdvancedSettings::Resolution) return item;
    return item + Format(" (%d*%d)", sequence.videoFormat.width, sequence.videoFormat.height);
}

} // namespace

OutputFormatPage::OutputFormatPage(OutputKind kind, const ProjectContent& content)
    : OutputPage(IDD_OUTPUT_FORMAT), kind(kind), content(content),
      ownFormatPage(SettingsOf(content), content), swfPage(SettingsOf(content))
{
    Control(IDC_FORMAT_SELECTOR, selector);
    for (size_t i = 0; i < lists.size(); ++i) Control(Rows[i].list, lists[i]);
    OnCommand(IDC_FORMAT_SELECTOR, &OutputFormatPage::OpenGrid);
    OnMessage(UWM_GRID_ITEM_SELECTED, &OutputFormatPage::OnFormatChosen);
    OnCommand(IDC_BROWSE_OUTPUT, &OutputFormatPage::OnBrowseFolder);
}

bool OutputFormatPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    entries = LoadCatalogue(kind);
    // A missing picture is stored as null instead of being skipped, so that images and entries
    // keep the same indices.
    for (const FormatInfo& entry : entries) images.push_back(LoadFormatImage(entry.icon));
    SetItemText(IDC_FORMAT_LABEL, LoadText(kind == OutputKind::Device ? IDS_DEVICE_LABEL : IDS_FORMAT_LABEL));
    SetItemText(IDC_OUTPUT_NAME, NewOutputName());
    // Remembering the initial folder lets Collect notice whether the user has typed another one.
    SetItemText(IDC_SAVE_TO, knownFolder = ProductionFolder());
    selector.dropArrow = selector.leftAligned = true;

    grid.rows = 3;
    grid.gap = 6;
    grid.pictureOf = [this](int item) { return images[item].get(); };
    grid.captionOf = [this](int item) { return entries[item].name; };
    grid.notifyWindow = *this;
    grid.Create(*this);
    grid.SetItemCount(int(entries.size()));
    // An empty catalogue leaves nothing to select. OnFormatChosen still runs, to clear the texts
    // and disable the lists.
    if (!entries.empty()) grid.Select(0);
    OnFormatChosen();
    return false;
}

void OutputFormatPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    // The heading belongs to the lists of this page, and an embedded page draws its own.
    if (!SubPage()) DrawHeadings(*this, dc, {IDC_ADVANCED_HEADING});
}

const FormatInfo* OutputFormatPage::Entry() const
{
    // The conversion turns a negative index into a huge one, so a single comparison handles both a
    // missing selection and an empty catalogue.
    return size_t(grid.Selected()) < entries.size() ? &entries[grid.Selected()] : nullptr;
}

// Null means that the lists on this page apply, which is also the case without an entry.
FormatParamsPage* OutputFormatPage::SubPage()
{
    if (!Entry() || Entry()->mode == FormatMode::Catalogue) return nullptr;
    if (Entry()->mode == FormatMode::Swf) return &swfPage;
    return &ownFormatPage;
}

void OutputFormatPage::OpenGrid()
{
    const CRect field = selector.WindowRect();
    const int top = field.bottom + 1;
    // The grid starts one pixel below the selector and extends to the right edge of the page, so
    // it can be wider than the selector.
    grid.DropDown(CRect(field.left, top, WindowRect().right, top + Scale(GridHeight)));
}

void OutputFormatPage::OnFormatChosen()
{
    const FormatInfo entry = Entry() ? *Entry() : FormatInfo();
    selector.iconImage = Entry() ? images[grid.Selected()].get() : nullptr;
    selector.SetText(entry.name);
    selector.Redraw();
    SetItemText(IDC_FORMAT_DESCRIPTION, entry.description);
    SetItemText(IDC_OUTPUT_EXTENSION, entry.Format);

    FormatParamsPage* const subPage = SubPage();
    // The former page is hidden before the new one appears. A page that hasn't been opened yet has
    // no window to hide.
    for (CWnd* const page : std::initializer_list<CWnd*>{&ownFormatPage, &swfPage})
        if (page != subPage && page->Exists()) page->Show(false);
    FillAdvancedSettings();
    ShowAdvancedSettings(!subPage);
    if (subPage) ShowPage(*this, *subPage);
    // Whether OnPaint draws the heading depends on the chosen format, so the page must be painted
    // again.
    Invalidate();
}

void OutputFormatPage::FillAdvancedSettings()
{
    const AdvancedSettings advanced(Entry() ? *Entry() : FormatInfo(), content.sequence.FrameRate());
    for (size_t i = 0; i < lists.size(); ++i) {
        const auto& [items, selected] = advanced.lists[i];
        lists[i].Clear();
        // The scope operator is needed because the dialog has its own ItemText for controls, which
        // would hide the function above.
        for (const CString& item : items) lists[i].Add(::ItemText(i, item, content.sequence));
        lists[i].Select(selected);
        // A setting for which the format offers no items is disabled together with its label.
        for (const int id : {Rows[i].list, Rows[i].label}) EnableWindow(Item(id), !items.empty());
    }
}

void OutputFormatPage::ShowAdvancedSettings(bool show)
{
    const int command = show ? SW_SHOW : SW_HIDE;
    for (const int id : {IDC_DEFAULTS_NOTE, IDC_VIDEO_GROUP, IDC_AUDIO_GROUP}) ShowWindow(Item(id), command);
    for (const auto& [list, label] : Rows)
        for (const int id : {list, label}) ShowWindow(Item(id), command);
}

void OutputFormatPage::OnBrowseFolder()
{
    const CString folder =
        BrowseForFolder(GetAncestor(*this, GA_ROOT), "Select Folder", ItemText(IDC_SAVE_TO));
    if (folder.empty()) return;
    SetItemText(IDC_SAVE_TO, folder);
    // Updating knownFolder as well keeps Collect from storing the same folder again.
    SetProductionFolder(knownFolder = folder);
}

bool OutputFormatPage::Collect(ExportSettings& settings)
{
    const FormatInfo* const entry = Entry();
    if (!entry) {
        AfxMessageBox("The list of devices is missing. Please install the program again.");
        return false;
    }
    const CString name = Trim(ItemText(IDC_OUTPUT_NAME));
    if (!CheckFileName(WithExtension(name, entry->Format), IDS_NAME_NEEDED)) {
        SetFocus(Item(IDC_OUTPUT_NAME));
        return false;
    }

    settings.outputFolder = Trim(ItemText(IDC_SAVE_TO));
    // The folder may be on a disk that responds slowly. If the user stops waiting, the page stays
    // open without a message.
    const std::optional<bool> hasFolder =
        AskWithCancel("Loading ...", [folder = settings.outputFolder] { return IsFolder(folder); });
    if (!hasFolder) return false;
    if (!*hasFolder) {
        AfxMessageBox("This folder does not exist. Please choose another one.\n" + settings.outputFolder);
        SetFocus(Item(IDC_SAVE_TO));
        return false;
    }
    // Otherwise, it may only stand in for the chosen one.
    if (settings.outputFolder != knownFolder) SetProductionFolder(knownFolder = settings.outputFolder);
    settings.formatMode = entry->mode;
    // The root of a drive already ends with a backslash: "D:\" and "film" give "D:\film", while
    // "D:\Films" needs the separator.
    const char* const separator = settings.outputFolder.ends_with('\\') ? "" : "\\";
    settings.outputPath = WithExtension(settings.outputFolder + separator + name, entry->Format);
    if (FormatParamsPage* const subPage = SubPage()) {
        if (!subPage->Collect(settings)) return false;
    } else {
        // This builds the same lists as FillAdvancedSettings, so the selected indices fit. Reading
        // the texts instead would include the project values that were added for display.
        AdvancedSettings advanced(*entry, content.sequence.FrameRate());
        for (size_t i = 0; i < lists.size(); ++i) advanced.lists[i].selected = lists[i].Selected();
        advanced.Fill(settings);
    }
    // The question about replacing a file comes last, after the other input has been accepted and
    // the path has proved not to be a source of the project.
    return CheckNotASource(content, settings.outputPath) && MayReplace(settings.outputPath);
}
