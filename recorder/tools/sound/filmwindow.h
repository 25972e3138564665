// Shows the film that is dubbed, beside the dialog in which that is done.
#pragma once

#include "recorder/tools/avi/filmview.h"
#include "skin/skindialog.h"

class FilmWindow : public SkinDialog
{
public:
    FilmWindow();

    // Stands at the first picture. The dialog moves into the corner of its screen, and the film gets the
    // rest.
    void Open(const CString& path, CWnd& dialog);
    void Run(bool run) { film.Run(run); }
    // Lets go of the file.
    void Close();

private:
    void OnOK() override {}
    void OnCancel() override { Close(); }
    void OnCloseButton() override { Close(); }
    void Layout();

    FilmView film;
};
