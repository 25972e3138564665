/*
 * Replaces the flat colours that SkinButton sets with the shaded surfaces of the current look.
 */
#include "skin/controls/flatbutton.h"

#include "skin/skinhost.h"

FlatButton::FlatButton()
{
    const SkinLook& look = SkinHost::Get().Look();
    normal = look.button;
    hovered = look.activeButton;
    pressed = look.pressedButton;
    checkedFace = look.checkedButton;
}
