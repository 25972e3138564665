#include "editor/dialogs/effects/particleselectdialog.h"

#include "editor/dialogs/effects/resource.h"

ParticleSelectDialog::ParticleSelectDialog(HWND parent, const EffectLibrary& library, int selection)
    : SkinDialog(IDD_PARTICLE_SELECT, parent), selection(selection), library(library)
{
    title = "Select Particle";
    grid.onSelected = [this] { this->selection = grid.Selected(); };
    grid.onDoubleClick = [this] { OnOK(); };
}

bool ParticleSelectDialog::OnInitDialog()
{
    SkinDialog::OnInitDialog();
    grid.Create(*this, IDC_PARTICLE_GRID);
    grid.Fill(library.patterns);
    grid.Place(CRect(1, CaptionRect().bottom, ClientRect().right - 1, BottomBandRect().top));
    grid.Select(selection);
    SetFocus(grid);
    return false;
}
