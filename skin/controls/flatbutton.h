// The standard button of the dialogs, with the shaded surface of the program.
#pragma once

#include "skin/controls/skinbutton.h"

class FlatButton : public SkinButton
{
public:
    FlatButton();
};
