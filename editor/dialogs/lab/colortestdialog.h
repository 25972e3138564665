// For developers: shows the colours of two numbers, red in the lowest byte.
#pragma once

#include "skin/skindialog.h"

class ColorTestDialog : public SkinDialog
{
public:
    explicit ColorTestDialog(HWND parent = nullptr);

private:
    void Test();
    void OnPaint(const CDC& dc) override;
    void OnOK() override {}

    double colors[2]{}; // holds 32 bits with a sign and without
};
