// The types of files that the editor can import, as patterns for file dialogs. Our own recordings aren't
// among them. Other files are tried, too, if the user types their names.
#pragma once

#include "framework/text.h"

inline constexpr char FilmTypes[] =
    "*.avi;*.mp4;*.flv;*.wmv;*.mov;*.mkv;*.webm;*.m4v;*.mpg;*.mpeg;*.3gp;*.3g2;"
    "*.ts;*.mts;*.m2ts;*.m2t;*.vob;*.asf;*.dv;*.f4v;*.ogv;*.mxf;*.swf";
inline constexpr char SoundTypes[] =
    "*.wav;*.wma;*.mp3;*.mpa;*.mp2;*.aac;*.m4a;*.m4b;*.ogg;*.oga;*.opus;*.flac;"
    "*.amr;*.ac3;*.aif;*.aiff;*.caf;*.mka";
inline constexpr char PictureTypes[] = "*.bmp;*.png;*.jpg;*.jpeg;*.jfif;*.gif";
// Pictures that are read like films.
inline constexpr char FilmedPictureTypes[] = "*.tif;*.tiff;*.webp";

CString MediaTypes(); // all of them

// Returns whether the path has one of the extensions, in any case.
bool HasTypeOf(std::string_view path, std::string_view patterns);
