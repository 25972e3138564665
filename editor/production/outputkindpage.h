// The first step of the wizard, which selects the type of output.
#pragma once

#include <array>

#include "editor/render/exportsettings.h"
#include "skin/controls/toolbutton.h"
#include "skin/skindialog.h"

class OutputKindPage : public SkinDialog
{
public:
    explicit OutputKindPage(std::vector<OutputKind> offered);

    OutputKind kind = OutputKind::File;

private:
    bool OnInitDialog() override;
    void ArrangeTiles();
    void OnPaint(const CDC& dc) override;
    void Choose(int tileId);

    const std::vector<OutputKind> offered;
    std::array<ToolButton, 4> tiles; // one for each type
};
