// The base of the task pane's pages. It has a bar with menu buttons, tools and the name of the page, and the
// content below. The page gets the project's notifications while its window exists.
//
// The constructor registers the menus, the tools and the handlers of their commands. Commands without a
// handler are disabled. If you override OnInitDialog, first call that of this class.
#pragma once

#include <deque>

#include "editor/panels/pagehost.h"
#include "editor/project/timelineproject.h"
#include "editor/resource.h"
#include "skin/controls/toolbutton.h"
#include "skin/skindialog.h"

class TaskPage : public SkinDialog
{
public:
    // Returns whether the page is recording.
    virtual bool IsWorking() const { return false; }
    // Called before the project is closed or the editor is hidden. Adds a recording in progress to the
    // project.
    virtual void FinishWork() {}
    // Makes a waiting FinishWork return at once, because a device or a disk doesn't respond.
    virtual void StopWaiting() {}

protected:
    TaskPage(int templateId, PageHost& host, const CString& name);
    ~TaskPage() override;

    // Add buttons from left to right. The labels of the tools are visible if there is room for all.
    void MenuButton(int menuId, int tipId, int pictureId = IDB_PAGE_MENU);
    ToolButton& Tool(int command, int pictureId, const CString& label, const CString& tip = {});

    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    // Arranges the controls of the page in this rectangle.
    virtual void Arrange(const CRect& content) = 0;
    // Called after every change of the project, and once when the page is created. `parts` are ProjectParts.
    // `replaced` is true if another project was opened.
    virtual void Refill(unsigned parts, bool replaced) = 0;
    virtual bool IsLive(int command) const { return HasCommand(command); }
    // Called before a menu is shown. Override it to check items.
    virtual void PrepareMenu(HMENU) const {}

    CRect ContentRect() const;
    // Draws a hint in the centre of a page without content.
    void DrawHint(const CDC& dc, Gdiplus::Image* picture, const CString& hint) const;
    // Takes a point of the screen. The page gets the selected command.
    void ShowMenu(int menuId, CPoint point);
    // Tells the user and returns false if a track of these records is locked.
    bool MayChangeRecords(ElementKind kind) const;
    // Returns whether the index refers to a row. If not, asks the user to select one.
    static bool RequireSelection(int index, size_t count);

    PageHost& host;
    TimelineProject& project;

private:
    struct BarButton
    {
        int command, pictureId, menuId;
        CString label;
        ToolButton button;
    };

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void ArrangeBar();
    void OnMenuButton(int command);
    CRect BarRect() const;

    std::deque<BarButton> bar;
};
