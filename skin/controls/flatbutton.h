// The standard button of the dialogs, with the program's shaded face.
#pragma once

#include "skin/controls/skinbutton.h"

class FlatButton : public SkinButton
{
public:
    FlatButton();
};
