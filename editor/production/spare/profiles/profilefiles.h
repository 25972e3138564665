// The lists of the older wizard: production profiles and output formats. What is missing or damaged is empty.
#pragma once

#include <span>

#include "framework/text.h"

struct ProductionProfile
{
    CString name, size;
    int format = -1; // an index of ReadProfileFormats
    CString description;
    CString settings; // the text of the settings file when it was saved
};
using ProductionProfiles = std::vector<ProductionProfile>;

ProductionProfiles ReadBuiltInProfiles();
ProductionProfiles ReadUserProfiles();
// A failure leaves the old file.
bool WriteUserProfiles(std::span<const ProductionProfile> profiles);
// The text as a field of a profile can hold it: tabs and line breaks become blanks.
CString ProfileField(std::string_view text);

struct ProfileFormat
{
    CString name, description;
};
std::vector<ProfileFormat> ReadProfileFormats();
