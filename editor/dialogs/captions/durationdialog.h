// Asks for a duration in seconds.
#pragma once

#include "skin/skindialog.h"

class DurationDialog : public SkinDialog
{
public:
    DurationDialog(HWND parent, int64_t durationMs);

    int64_t DurationMs() const { return std::max<int64_t>(1, std::llround(seconds * 1000)); }

private:
    void OnOK() override;

    double seconds;
};
