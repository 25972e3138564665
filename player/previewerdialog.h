// Shows a new recording and asks what shall become of it.
#pragma once

#include "player/playerdialog.h"

class PreviewerDialog : public PlayerDialog
{
public:
    enum Action
    {
        Use = 1,
        Convert,
        Delete
    };

    // Without the question it only plays.
    PreviewerDialog(CString path, CString password, bool asks);

    // For the recorder: the action's number, and in a second line the file to convert to.
    CString Result() const;

private:
    void Layout() override;
    void PlayOrPause() override;
    PlayerWindowBlock WindowSettings() const override { return {}; } // those are for its viewers
    void OnOK() override { EndDialog(IDOK); }
    void OnConvert();
    void OnDelete();

    Action action = Use;
    CString target;
};
