// Shows a new recording and asks what to do with it.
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

    // Without `asks`, it only plays the recording.
    PreviewerDialog(CString path, CString password, bool asks);

    // Returns the answer for the recorder: the number of the action, and on a second line the target file of
    // a conversion.
    CString Result() const;

private:
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG& message) override;
    void Layout() override;
    void PlayOrPause() override;
    PlayerWindowBlock WindowSettings() const override { return {}; } // meant for the recording's viewers
    // Without the button "Use", Enter must not end the playback.
    void OnOK() override
    {
        if (!BottomBandRect().IsEmpty()) EndDialog(IDOK);
    }
    void OnConvert();
    void OnDelete();

    Action action = Use;
    CString target;
};
