// Playlists and their like make the libraries read other files and addresses. What calls itself a film may be
// one and must not do that: such a format has to be asked for by its name.
#pragma once

#include "framework/text.h"

// The names of all other formats, as the libraries' option "format_whitelist" wants them.
const CString& SelfContainedFormats();
