// A film like those of some front cameras.
#pragma once

#include "framework/text.h"

// Changes how players show the first track of an MP4 file: upside down before it is turned.
bool MirrorFilm(const CString& path);
