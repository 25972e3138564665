// Shows the film while the user dubs it in another dialog.
#pragma once

#include "recorder/tools/avi/filmview.h"
#include "skin/skindialog.h"

class FilmWindow : public SkinDialog
{
public:
    FilmWindow();

    // Shows the first picture. Moves `dialog` to a corner of its screen and uses the remaining space for the
    // film.
    void Open(const CString& path, CWnd& dialog, bool withSound = true);
    void Run(int64_t milliseconds = 0) { film.Run(milliseconds); }
    void Pause() { film.Pause(); }
    // Closes the file.
    void Close();

private:
    void OnOK() override {}
    void OnCancel() override { Close(); }
    void OnCloseButton() override { Close(); }
    void Layout();

    FilmView film;
};
