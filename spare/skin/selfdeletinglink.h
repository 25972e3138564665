// A link that no other object owns. Create it with new; it deletes itself when its window is gone.
#pragma once

#include "skin/controls/linklabel.h"

class SelfDeletingLink : public LinkLabel
{
public:
    using LinkLabel::LinkLabel;

private:
    void PostNcDestroy() override { delete this; }
};
