// The production profiles and output formats of the older wizard. A damaged list is empty.
#pragma once

#include <span>

#include "framework/text.h"

// The settings of the wizard and of its formats.
CString GlobalConfigPath();
CString ProdConfigPath();

struct ProductionProfile
{
    CString name, size;
    int format = -1; // index in ReadProfileFormats
    CString description;
    CString settings; // the content of the settings file when it was saved
};
using ProductionProfiles = std::vector<ProductionProfile>;

ProductionProfiles ReadBuiltInProfiles();
ProductionProfiles ReadUserProfiles();
// After a failure, the old file is unchanged.
[[nodiscard]] bool WriteUserProfiles(std::span<const ProductionProfile> profiles);
// Replaces tabs and line breaks by blanks, because a profile can't store them.
CString ProfileField(std::string_view text);

struct ProfileFormat
{
    CString name, description;
};
std::vector<ProfileFormat> ReadProfileFormats();
