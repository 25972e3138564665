// Asks for the width and height of the project's frames.
#pragma once

#include "framework/typednumber.h"
#include "skin/skindialog.h"

class VideoDimensionDialog : public SkinDialog
{
public:
    VideoDimensionDialog(int width, int height, HWND parent = nullptr);

    int width, height;
    // The sizes of the entries with these names. Without one, the entry keeps its usual size.
    CSize recordingSize, recentSize;

private:
    bool OnInitDialog() override;
    void TakeListedSize();
    void RememberShape();
    void OnWidthTyped();
    void OnHeightTyped();
    void Follow(int typedId, int otherId, double factor);
    int Number(int id) const { return atoi(PlainNumber(ItemText(id)).c_str()); }

    CComboBox sizeCombo;
    double aspect = 0; // width / height while "Keep aspect" is checked, and otherwise 0
};
