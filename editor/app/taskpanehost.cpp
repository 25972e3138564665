/*
 * Creates the pages of a pane when they are needed, keeps them in a map and shows one above a row
 * of buttons. Buttons, menu commands and messages end in ChoosePage or ShowPage. Both change
 * shownPage, but only ChoosePage also sets chosenPage, which other code reads through
 * CurrentTaskPage, and notifies the project. A timer colours the buttons of pages that are
 * working, and FinishWork lets such pages finish one after the other.
 */
#include "editor/app/taskpanehost.h"

#include "common/files/textfile.h"
#include "editor/app/resource.h"
#include "editor/panels/clipbox/clipboxpanel.h"
#include "editor/panels/pagetable.h"
#include "editor/places.h"
#include "editor/preview/projectplayerwindow.h"
#include "skin/controls/skinmenu.h"
#include "skin/painting/shades.h"
#include "skin/skinhost.h"
#include "skin/windows/progressdialog.h"

namespace {

using enum PageNumber;

constexpr UINT MarkPeriod = 500;
constexpr int BandHeight = 60, BandMargin = 4, PictureSize = 24;
// The order must follow PageNumber, because the index of a button is converted to the number of
// its page. The last picture belongs to "More ...", which stands for the pages from that number
// on.
constexpr int ButtonPictures[]{IDB_CLIPBOX_PAGE, IDB_LIBRARY_PAGE, IDB_CALLOUT_TRACK, IDB_EFFECTS_PAGE,
                               IDB_CURSOR_TRACK, IDB_AUDIO_PAGE,   IDB_MORE_PAGES};
constexpr int MoreButton = int(std::size(ButtonPictures)) - 1;

constexpr struct MorePage
{
    int command; // in the menu of "More ..."
    PageNumber page;
} MorePages[]{{ID_PAGE_CURSORS, CursorEffects}, {ID_PAGE_TRANSITIONS, Transitions}, {ID_PAGE_QUIZ, Quiz},
              {ID_PAGE_MARKERS, Markers},       {ID_PAGE_CAPTIONS, Captions},       {ID_PAGE_CAMERA, Webcam}};

PageNumber PageOfMoreCommand(int command)
{
    // The command must be in MorePages, because the result of the search is used without a check.
    // A new page command in the menu therefore needs an entry there too.
    return std::ranges::find(MorePages, command, &MorePage::command)->page;
}

bool IsWorking(const std::unique_ptr<CDialog>& page)
{
    // The cast gives null both for an empty pointer and for a dialog that isn't a TaskPage, and
    // neither counts as working.
    const TaskPage* const taskPage = dynamic_cast<const TaskPage*>(page.get());
    return taskPage && taskPage->IsWorking();
}

// Appears if a recording isn't saved within a moment, because a device or a disk doesn't respond. The user
// can then go on, and the recording is saved later.
class SavingDialog : public ProgressDialog
{
public:
    SavingDialog(HWND owner, std::function<void()> goOn) : ProgressDialog(owner), goOn(std::move(goOn))
    {
        message = "Saving ...";
        showCancel = true;
        job->percent = -1;
        OnMessage(WM_DESTROY, &SavingDialog::OnDestroy);
        Create();
        // The window is created hidden and shown only after the delay, so a quick save doesn't
        // make it flash. Release lets the thread run on by itself, or the constructor would last
        // the whole second.
        CThread([this, post = Poster()](std::stop_token) {
            Sleep(Moment);
            post([this] { ShowProgress(false, false); });
        }).Release();
    }
    // Closes the window while goOn still exists, because OnDestroy may call it.
    ~SavingDialog() override { Destroy(); }

private:
    LRESULT OnDestroy(WPARAM, LPARAM)
    {
        // The destructor leads here as well, so only the cancel mark tells that the user wants to
        // go on.
        if (job->isCancelled) goOn();
        return Default();
    }

    static constexpr DWORD Moment = 1000; // in milliseconds
    const std::function<void()> goOn;
};

// Track types without a case of their own lead to the callouts.
PageNumber PageOfTrack(TrackType type)
{
    switch (type) {
    case TrackType::Marker:
        return Markers;
    case TrackType::Text:
        return Captions;
    case TrackType::SpecialEffect:
        return Effects;
    case TrackType::Cursor:
        return CursorEffects;
    case TrackType::Survey:
        return Quiz;
    default:
        return Callouts;
    }
}

} // namespace

TaskPaneHost::TaskPaneHost(TimelineProject& project, const DrawingLibraries& libraries,
                           ProjectPlayerWindow& player)
    : SkinDialog(IDD_TASK_PANE), project(project), libraries(libraries), player(player)
{
    noCaption = true;
    // The range leaves out the last button, which opens a menu instead of a page.
    OnCommandRange(IDC_PAGE_BUTTON, IDC_PAGE_BUTTON + MoreButton - 1, &TaskPaneHost::OnPageButton);
    OnCommand(IDC_PAGE_BUTTON + MoreButton, &TaskPaneHost::ShowMoreMenu);
    for (const MorePage& more : MorePages)
        OnCommandRange(more.command, more.command, &TaskPaneHost::OnMoreCommand);
    OnMessage(UWM_SHOW_TASK_PAGE, &TaskPaneHost::OnShowTaskPage);
    OnMessage(UWM_SHOW_TRACK_PAGE, &TaskPaneHost::OnShowTrackPage);
    OnMessage(WM_SIZE, &TaskPaneHost::LayoutPane);
    OnMessage(WM_DESTROY, &TaskPaneHost::OnDestroy);
    OnMessage(WM_TIMER, &TaskPaneHost::MarkRecordingPages);
}

bool TaskPaneHost::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    SetText("Task pane");
    // Registers before the pages, so that a page that this shows for a notice also gets the notice.
    project.RegisterView(*this);
    // The buttons must exist before ShowPage, which marks one of them as chosen.
    CreateButtons();
    for (const PageEntry& entry : PageTable())
        if (entry.listensFromStart) Page(entry.number);
    ShowPage(PageNumber::Clipbox);
    SetTimer(*this, 1, MarkPeriod, nullptr);
    // Tells Windows not to set the focus to the first control.
    return false;
}

void TaskPaneHost::CreateButtons()
{
    CStringArray labels = ReadTextFileToArray(Places().programFolder + "\\DataManFunc.dat", "\r\n");
    // Pads a short or missing list with empty labels and cuts a long one, so that "More ..."
    // always lands on the last button.
    labels.resize(MoreButton);
    labels.push_back("More ...");
    for (int i = 0; i <= MoreButton; ++i) {
        buttons[i].Create(*this, IDC_PAGE_BUTTON + i, labels[i]);
        buttons[i].LoadPicture(ButtonPictures[i], PictureSize);
        buttons[i].labelPlace = ToolButton::Below;
        buttons[i].Enable(i == MoreButton || FindPage(PageNumber(i)));
    }
}

void TaskPaneHost::OnDestroy()
{
    project.UnregisterView(*this);
}

CRect TaskPaneHost::PageRect() const
{
    CRect rect = ClientRect();
    rect.bottom -= Scale(BandHeight);
    return rect;
}

void TaskPaneHost::LayoutPane()
{
    CRect band = ClientRect();
    band.top = PageRect().bottom;
    const int margin = Scale(BandMargin), count = int(buttons.size());
    // The buttons end one margin before their share of the width does, so a single margin is set
    // aside here for the left edge.
    int left = margin, spare = band.Width() - margin;
    // All have the same width, except that in a narrow pane those with long labels get more.
    const bool narrow = std::ranges::any_of(
        buttons, [&](const ToolButton& button) { return button.LabelWidth() + 2 * margin > spare / count; });
    const auto ownWidth = [&](const ToolButton& button) { return narrow ? button.LabelWidth() : 0; };
    for (const ToolButton& button : buttons) spare -= ownWidth(button);
    for (int i = 0; i < count; ++i) {
        // The difference of two rounded products spreads the remainder, so that the widths add up
        // to the spare room exactly. For 100 pixels and 7 buttons the shares are 14, 14, 14, 15,
        // 14, 14 and 15.
        const int width = ownWidth(buttons[i]) + spare * (i + 1) / count - spare * i / count;
        buttons[i].Move(CRect(left, band.top + margin, left + width - margin, band.bottom - margin));
        buttons[i].Invalidate();
        left += width;
    }
    // Hidden pages keep their old size until ShowPage moves them.
    Page(shownPage).Move(PageRect());
}

void TaskPaneHost::OnPaint(const CDC& dc)
{
    dc.FillSolidRect(ClientRect(), Shade(SkinHost::Get().Look().panelColor, -14));
}

// Creates the page's window when it is first needed.
CDialog& TaskPaneHost::Page(PageNumber number)
{
    // The reference stays valid if creating this page leads to the creation of another, because a
    // map doesn't move its elements. The number must be in the page table, or FindPage has nothing
    // to make the page with.
    std::unique_ptr<CDialog>& page = pages[number];
    if (!page) {
        page = FindPage(number)->make(*this);
        page->Create(*this);
        // The page has missed all earlier notices, so it is told that every part has changed.
        page->Send(UWM_PROJECT_CHANGED, AllParts, true);
    }
    return *page;
}

ClipboxPanel& TaskPaneHost::Clipbox()
{
    return static_cast<ClipboxPanel&>(Page(PageNumber::Clipbox));
}

void TaskPaneHost::AddToClipbox(const CString& path)
{
    Clipbox().ReceiveRecordings({path});
}

// A recording goes on while another page is shown, so the button of its page reminds the user.
void TaskPaneHost::MarkRecordingPages()
{
    constexpr Gradient red{RGB(222, 70, 60), RGB(172, 38, 34)};
    std::array<bool, std::tuple_size_v<decltype(buttons)>> marks{};
    // Pages without a button of their own share the last one, which is marked if at least one of
    // them is working.
    for (const auto& [number, page] : pages)
        if (IsWorking(page)) marks[std::min(int(number), MoreButton)] = true;
    for (int i = 0; i <= MoreButton; ++i) {
        // Skips buttons that already look right, so that the timer doesn't repaint the row on each
        // tick.
        if (marks[i] == buttons[i].plate.has_value()) continue;
        buttons[i].plate = marks[i] ? std::optional(red) : std::nullopt;
        buttons[i].Invalidate();
    }
}

void TaskPaneHost::FinishWork()
{
    const HWND window = GetAncestor(*this, GA_ROOT);
    for (const auto& [number, page] : pages) {
        if (!IsWorking(page)) continue;
        TaskPage& working = static_cast<TaskPage&>(*page);
        EnableWindow(window, FALSE); // because it keeps working meanwhile
        // If the user cancels, the page is told to stop waiting, and the window is enabled before
        // the dialog has gone. Otherwise the dialog lives until the end of this pass, so each
        // working page gets its own.
        const SavingDialog saving(window, [&] {
            working.StopWaiting();
            EnableWindow(window, TRUE);
        });
        working.FinishWork();
        EnableWindow(window, TRUE); // before the dialog closes, or Windows would activate another program
    }
}

void TaskPaneHost::PreviewMedia(const CString& path)
{
    player.OpenFile(path);
}

bool TaskPaneHost::ShowPage(PageNumber number)
{
    // An unknown number is refused before anything changes, so the former page stays visible.
    if (!FindPage(number)) return false;
    // Takes the former page before shownPage is overwritten. At the first call both are the same
    // page, which then must not be hidden.
    CDialog &former = Page(shownPage), &page = Page(number);
    shownPage = number;
    page.Move(PageRect());
    if (&former != &page) {
        // The focus would otherwise stay in a hidden control, and keys would go there.
        if (IsChild(former, GetFocus())) SetFocus(GetAncestor(*this, GA_ROOT));
        former.Show(false);
    }
    page.Show();
    for (int i = 0; i <= MoreButton; ++i) buttons[i].SetChosen(i == std::min(int(number), MoreButton));
    return true;
}

bool TaskPaneHost::ChoosePage(PageNumber page)
{
    if (!ShowPage(page)) return false;
    // Is set before the notice, so that views which ask for CurrentTaskPage in response get the
    // new page.
    chosenPage = page;
    project.NotifyPositionChanged();
    return true;
}

void TaskPaneHost::SendToPage(int command)
{
    Page(shownPage).Send(WM_COMMAND, WPARAM(command));
}

void TaskPaneHost::OnPageButton(int id)
{
    ChoosePage(PageNumber(id - IDC_PAGE_BUTTON));
}

void TaskPaneHost::ShowMoreMenu()
{
    SkinMenu menu(IDR_MORE_PAGES);
    menu.EnableCommands([](int command) { return FindPage(PageOfMoreCommand(command)) != nullptr; });
    for (const MorePage& more : MorePages)
        if (more.page == shownPage) CheckMenuItem(menu, UINT(more.command), MF_CHECKED);
    menu.Track(*this, buttons[MoreButton].DropPoint());
}

void TaskPaneHost::OnMoreCommand(int command)
{
    ChoosePage(PageOfMoreCommand(command));
}

LRESULT TaskPaneHost::OnShowTaskPage(WPARAM, LPARAM page)
{
    return ChoosePage(PageNumber(page));
}

LRESULT TaskPaneHost::OnShowTrackPage(WPARAM trackType, LPARAM)
{
    // The value -1 stands for the transitions, which have no track type here. ShowPage leaves
    // chosenPage as it is and sends no notice, unlike a click on a page button.
    return ShowPage(trackType == WPARAM(-1) ? Transitions : PageOfTrack(TrackType(trackType)));
}
