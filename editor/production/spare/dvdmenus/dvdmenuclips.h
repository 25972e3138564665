// The streams of a DVD's menus: a still picture as a short film, and the definition by which spumux lays the
// buttons over it. The wizard's discs have no menus; nothing in the editor calls these.
#pragma once

#include "editor/production/disc/dvdformats.h"
#include "framework/geometry.h"
#include "framework/text.h"

struct DvdButton
{
    CString name;
    CRect place;
};

// Both leave nothing in the work folder, and are false when the output was not made.
//
// A program stream for a DVD: half a second of silence, or as long as the sound file.
bool MakeMenuClip(const CString& workFolder, const CString& picture, const CString& sound,
                  const CString& output, const TvStandard& standard, const CString& aspect);
// One picture of MPEG-1. With a sound file, it comes in the format of the output's extension.
bool MakePictureClip(const CString& workFolder, const CString& picture, float frameRate, const CString& sound,
                     const CString& output);

struct SpumuxValues
{
    CString format, start, image, highlight, select, force;
};
// Fills the attributes that the file has already, and replaces its buttons. Those without a name are numbered
// from 1. False when the file is no such definition.
bool WriteSpumuxXml(const CString& path, const SpumuxValues& values, const std::vector<DvdButton>& buttons);
