/*
 * Lets the user choose how a DVD is made, shows the estimated size and disk space as the choices
 * change, and checks the choices before handing them over. The controls are bound to the chosen
 * settings, which UpdateData(true) brings up to date, so OnChoiceChanged calls it before it writes
 * the two size texts. OnCtlColor picks their colours from the same estimates. The free space
 * arrives later, through the job queue of the disk. Collect reads the controls again and asks
 * Refusal for its verdict.
 */
#include "editor/production/disc/dvdpage.h"

#include "common/files/drives.h"
#include "common/files/filedialogs.h"
#include "common/files/writablefolder.h"
#include "common/text/strings.h"
#include "editor/production/disc/dvdauthoringjob.h"
#include "editor/production/disc/dvdformats.h"
#include "editor/production/disc/dvdstep.h"
#include "editor/production/disc/resource.h"
#include "editor/production/outputpaths.h"
#include "editor/render/export/exportwriter.h"
#include "framework/app.h"
#include "framework/wide.h"
#include "skin/painting/heading.h"
#include "skin/windows/askwithcancel.h"

constexpr COLORREF TooLargeColor = RGB(255, 120, 110);

static CString SizeText(float megabytes)
{
    return megabytes >= 1024 ? Format("%.1f GB", megabytes / 1024) : Format("%.1f MB", megabytes);
}

DvdPage::DvdPage(const ProjectContent& content) : OutputPage(IDD_DVD), content(content)
{
    Field(IDC_DVD_LABEL, &chosen.dvdLabel);
    Choice(IDC_DVD_ASPECT, chosen.dvdAspect);
    Choice(IDC_DVD_STANDARD, chosen.dvdTvStandard);
    Choice(IDC_DVD_QUALITY, chosen.dvdQuality);
    Choice(IDC_DVD_DISC_TYPE, chosen.dvdDiscType);
    Field(IDC_DVD_FOLDER, &chosen.outputFolder);
    Field(IDC_DVD_BURN, &chosen.dvdBurn);
    Field(IDC_DVD_IMAGE, &chosen.dvdMakeImage);
    OnControl(IDC_DVD_QUALITY, CBN_SELCHANGE, &DvdPage::OnChoiceChanged);
    OnControl(IDC_DVD_DISC_TYPE, CBN_SELCHANGE, &DvdPage::OnChoiceChanged);
    OnCommand(IDC_DVD_BURN, &DvdPage::OnChoiceChanged);
    OnCommand(IDC_DVD_IMAGE, &DvdPage::OnChoiceChanged);
    OnCommand(IDC_DVD_BROWSE, &DvdPage::OnBrowseFolder);
}

bool DvdPage::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    SendMessageW(Item(IDC_DVD_LABEL), EM_LIMITTEXT, DvdAuthoringJob::LongestLabel, 0);
    // The folder must be in its control before ReadFreeSpace, which takes the path from there.
    SetItemText(IDC_DVD_FOLDER, ProductionFolder());
    for (const CString& drive : ListDrives())
        SendMessageW(Item(IDC_DVD_DRIVE), CB_ADDSTRING, 0, LPARAM(Wide(Trim(drive)).c_str()));
    SendMessageW(Item(IDC_DVD_DRIVE), CB_SETCURSEL, 0, 0);
    ReadFreeSpace();
    return false;
}

void DvdPage::OnPaint(const CDC& dc)
{
    PaintFrame(dc);
    DrawHeadings(*this, dc, {IDC_DVD_OUTPUT_HEADING});
}

// While the free space is unknown, infinity stands for it, so that text keeps its normal colour
// until the disk has responded.
HBRUSH DvdPage::OnCtlColor(HDC dc, HWND control)
{
    const HBRUSH brush = OutputPage::OnCtlColor(dc, control);
    if ((control == Item(IDC_DVD_SIZE) && EstimateVideoSizeMB() > DvdCapacitiesMB[chosen.dvdDiscType]) ||
        (control == Item(IDC_DVD_FREE_SPACE) && EstimateNeededMB() > freeMB.value_or(INFINITY)))
        SetTextColor(dc, TooLargeColor);
    return brush;
}

void DvdPage::OnBrowseFolder()
{
    const CString folder =
        BrowseForFolder(GetAncestor(*this, GA_ROOT), "Select Folder", ItemText(IDC_DVD_FOLDER));
    if (folder.empty()) return;
    SetItemText(IDC_DVD_FOLDER, folder);
    SetProductionFolder(folder);
    ReadFreeSpace();
}

// The reset comes first, so that the space of the former folder isn't shown for the new one.
// OnChoiceChanged then updates chosen.outputFolder, which the job copies. The job itself only
// measures, and the function it returns changes the page.
void DvdPage::ReadFreeSpace()
{
    freeMB.reset();
    OnChoiceChanged();
    disk.Cancel(); // the former folder may be on a disk that doesn't respond
    disk.Add([this, folder = chosen.outputFolder](std::stop_token) {
        return [this, free = GetDiskFreeMB(folder)] {
            freeMB = free;
            OnChoiceChanged();
        };
    });
}

void DvdPage::OnChoiceChanged()
{
    UpdateData(true);
    const CString size = Format("%.1f MB", EstimateVideoSizeMB());
    SetItemText(IDC_DVD_SIZE,
                Format("Video size %s, total size %d MB", size.c_str(), DvdCapacitiesMB[chosen.dvdDiscType]));
    SetItemText(IDC_DVD_FREE_SPACE,
                Format("%.1f MB", EstimateNeededMB()) + (freeMB ? "/" + SizeText(*freeMB) : ""));
    EnableWindow(Item(IDC_DVD_DRIVE), chosen.dvdBurn);
}

// The duration is in milliseconds and the bit rates in kbit/s, so dividing by 8 and 1000 gives
// decimal megabytes. An hour at 9800 kbit/s takes (9800 + 128) * 3600 / 8 / 1000 = 4467.6 MB,
// which fits on a disc of 4700 MB. WithTitleVideo limits the video to 9600 kbit/s, so this
// estimate is rather high.
float DvdPage::EstimateVideoSizeMB() const
{
    const float seconds = float(content.GetDuration()) / 1000;
    return float(DvdVideoBitrates[chosen.dvdQuality] + DvdAudioBitrate) * seconds / 8 / 1000;
}

// With an image or a burnt disc, that hour needs three copies, about 13403 MB, and otherwise two.
float DvdPage::EstimateNeededMB() const
{
    return EstimateVideoSizeMB() * float(DvdStep::CopiesOnDisk(chosen));
}

// Checks everything in advance, so that a production doesn't fail after an hour.
std::optional<CString> DvdPage::Refusal() const
{
    if (!HasPictures(content)) return "The project has no pictures.";
    if (chosen.dvdLabel.size() > DvdAuthoringJob::LongestLabel)
        return "The label is too long for a disc. Please shorten it.";
    // The disk may respond slowly, so the user can give up waiting. The function has its own copy
    // of the path and doesn't depend on the page.
    const auto answer = AskWithCancel("Loading ...", [folder = chosen.outputFolder] {
        return std::pair{TakesFiles(folder), GetDiskFreeMB(folder)};
    });
    if (!answer) return std::nullopt;
    const auto& [takesFiles, free] = *answer;
    if (!takesFiles)
        return "Nothing can be written into this folder. Please choose another one.\n" + chosen.outputFolder;
    if (chosen.dvdBurn && chosen.dvdDrive.empty())
        return "This computer has no drive that could burn the DVD.";
    if (const CString missing = DvdAuthoringJob::MissingTool(chosen.dvdMakeImage, chosen.dvdBurn);
        !missing.empty())
        return missing;
    // The film may become smaller than estimated, so this is up to the user.
    const auto agrees = [](const CString& question) {
        return AfxMessageBox(question + "\nTry it anyway?", MB_YESNO | MB_DEFBUTTON2) == IDYES;
    };
    const int capacity = DvdCapacitiesMB[chosen.dvdDiscType];
    // A mere folder may exceed the capacity, because it doesn't have to fit on a disc.
    if (const float size = EstimateVideoSizeMB();
        (chosen.dvdBurn || chosen.dvdMakeImage) && size > capacity &&
        !agrees(
            Format("This film will probably have %.0f MB, but the disc can only hold %d MB. It may fit with "
                   "a lower quality.",
                   size, capacity)))
        return std::nullopt;
    // An unknown free space counts as infinite here and raises no question, so the 0 in the
    // message is never shown.
    const float needed = EstimateNeededMB();
    if (needed > free.value_or(INFINITY) &&
        !agrees("This DVD will probably need " + SizeText(needed) + " on the disk of its folder, but only " +
                SizeText(free.value_or(0)) + " are free."))
        return std::nullopt;
    return "";
}

bool DvdPage::Collect(ExportSettings& settings)
{
    UpdateData(true);
    chosen.dvdLabel = Trim(chosen.dvdLabel);
    // The drive list isn't bound to a setting, so its text is read here, before Refusal checks it.
    chosen.dvdDrive = chosen.dvdBurn ? ItemText(IDC_DVD_DRIVE) : CString();
    const std::optional<CString> refusal = Refusal();
    if (refusal && !refusal->empty()) AfxMessageBox(*refusal);
    // Only an empty text lets the wizard go on. A missing value also differs from "", so it ends
    // here without a message.
    if (refusal != "") return false;
    settings = WithTitleVideo(chosen);
    return true;
}
