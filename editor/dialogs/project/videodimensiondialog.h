// Asks for the width and height of the project's frames.
#pragma once

#include "framework/typednumber.h"
#include "skin/skindialog.h"

class VideoDimensionDialog : public SkinDialog
{
public:
    // The last three are the sizes of the entries with these names. If one is empty, the entry keeps its
    // usual size.
    VideoDimensionDialog(CSize present, CSize automatic, CSize recording, CSize recent,
                         HWND parent = nullptr);

    int width, height;
    bool isAutomatic = false; // This entry is selected.

private:
    bool OnInitDialog() override;
    void TakeListedSize();
    void RememberShape();
    void OnWidthTyped();
    void OnHeightTyped();
    void Follow(int typedId, int otherId, double factor);
    int Number(int id) const { return atoi(PlainNumber(ItemText(id)).c_str()); }

    const CSize automaticSize, recordingSize, recentSize;
    CComboBox sizeCombo;
    double aspect = 0; // width / height while "Keep aspect" is checked, and otherwise 0
};
