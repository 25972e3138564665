#include "editor/effects/overlays/callouttextstyle.h"

namespace {

template<class To, class From>
To Converted(const From& from)
{
    return {.noBorder = from.noBorder,
            .borderWidth = from.borderWidth,
            .borderColor = from.borderColor,
            .noFill = from.noFill,
            .fillColor = from.fillColor,
            .gradientType = from.gradientType,
            .fillColor2 = from.fillColor2,
            .fillKind = from.fillKind,
            .rotation = from.rotation,
            .transparency = from.transparency,
            .flipHorizontal = from.flipHorizontal,
            .flipVertical = from.flipVertical};
}

} // namespace

StoredCalloutTextStyle ToStored(const CalloutTextStyle& style)
{
    // Names every member, so that no new one is forgotten.
    [[maybe_unused]] const auto& [noBorder, borderWidth, borderColor, noFill, fillColor, gradientType,
                                  fillColor2, fillKind, rotation, transparency, flipHorizontal,
                                  flipVertical] = style;
    return Converted<StoredCalloutTextStyle>(style);
}

CalloutTextStyle FromStored(const StoredCalloutTextStyle& stored)
{
    return Converted<CalloutTextStyle>(stored);
}
