// The base of the task pane's pages: a bar with menu buttons, tools and the page's name above the content. A
// page is a view of the project for as long as its window lives.
//
// The constructor names the menus, the tools and the handlers of their commands; a command without a handler
// stands grey. An OnInitDialog of the page's own calls this one first.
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
    // The editor is about to end: what the page is still recording goes into the project.
    virtual void FinishWork() {}

protected:
    TaskPage(int templateId, PageHost& host, const CString& name);
    ~TaskPage() override;

    // Both in the order of the bar. The labels of tools show while there is room for all of them.
    void MenuButton(int menuId, int tipId, int pictureId = IDB_PAGE_MENU);
    void Tool(int command, int pictureId, const CString& label, const CString& tip = {});

    bool OnInitDialog() override;
    void OnPaint(const CDC& dc) override;
    // Places the page's controls in ContentRect.
    virtual void Arrange(const CRect& content) = 0;
    // After every change of the project, whoever made it, and once when the page is made. The parts are
    // ProjectParts; `replaced` says that it is another project.
    virtual void Refill(unsigned parts, bool replaced) = 0;
    virtual bool IsLive(int command) const { return HasCommand(command); }
    // Before a menu is shown: the place to check its items.
    virtual void PrepareMenu(HMENU) const {}

    CRect ContentRect() const;
    // In the middle of a page that has nothing to show yet.
    void DrawHint(const CDC& dc, Gdiplus::Image* picture, const CString& hint) const;
    // At a point of the screen; the chosen command reaches the page.
    void ShowMenu(int menuId, CPoint point);
    // False, and a word to the user, when the track of such records is locked.
    bool MayChangeRecords(ElementKind kind) const;
    // Whether the index is that of a row; the user is asked to select one when it is not.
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
