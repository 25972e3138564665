// Excludes playlists and similar formats, which make the libraries read other files and addresses. A
// downloaded film could be one. Such a format must be requested by its name.
#pragma once

#include "framework/text.h"

// Returns the names of all other formats for the libraries' option "format_whitelist".
const CString& SelfContainedFormats();
