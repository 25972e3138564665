// A developer tool that shows the colours of two numbers. Red is the lowest byte.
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

    double colors[2]{}; // can hold signed and unsigned 32-bit numbers
};
