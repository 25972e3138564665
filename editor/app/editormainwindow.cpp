#include "editor/app/editormainwindow.h"

#include "editor/app/resource.h"

EditorMainWindow::EditorMainWindow() : SkinDialog(IDD_EDITOR_MAIN)
{
    showBottomBand = false;
    OnMessage(WM_CLOSE, &EditorMainWindow::OnCloseButton);
}
