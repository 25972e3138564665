// Applies the options of a command line one after another, without assigning them to files.
#pragma once

#include <functional>

#include "media/engine/options/optiontable.h"

// The function gets every argument that is no option, at its place between them. After "--", all arguments
// are such names. Ends the job if an option is unknown or has no value.
void ApplyOptionsInOrder(OptionScope& scope, const CStringArray& arguments,
                         const std::function<void(const CString& name)>& onName);
