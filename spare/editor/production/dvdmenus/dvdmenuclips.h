// Creates the streams of DVD menus: a still picture as a short film, and the file with which spumux adds the
// buttons. The wizard creates discs without menus, so the editor doesn't use these functions.
#pragma once

#include "editor/production/disc/dvdformats.h"
#include "framework/geometry.h"
#include "framework/text.h"

struct DvdButton
{
    CString name;
    CRect place;
};

// Both delete their temporary files, and return false if the output was not created.
//
// Creates a program stream for a DVD. It lasts half a second without sound, or as long as the sound file.
bool MakeMenuClip(const CString& workFolder, const CString& picture, const CString& sound,
                  const CString& output, const TvStandard& standard, const CString& aspect);
// Writes a single MPEG-1 picture. With a sound file, the extension of the output sets the format.
bool MakePictureClip(const CString& workFolder, const CString& picture, float frameRate, const CString& sound,
                     const CString& output);

struct SpumuxValues
{
    CString format, start, image, highlight, select, force;
};
// Sets the existing attributes of the file and replaces its buttons. Buttons without a name are numbered from
// 1. Returns false if it isn't a file for spumux.
bool WriteSpumuxXml(const CString& path, const SpumuxValues& values, const std::vector<DvdButton>& buttons);
