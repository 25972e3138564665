// Turns a film into one like those of front cameras that store mirrored pictures.
#pragma once

#include "framework/text.h"

// Makes players flip the pictures of an MP4 file upside down before they rotate them. Returns false if the
// file has no track.
bool MirrorFilm(const CString& path);
