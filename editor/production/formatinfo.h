// The catalogues of file formats and devices. datas/Datas/format01.xml describes their format.
#pragma once

#include "common/drawing/images.h"
#include "editor/render/exportsettings.h"

// The texts are unchanged from the catalogue.
struct FormatInfo
{
    CString name, description;
    CString Format; // the extension including the dot
    CString icon, Options;
    FormatMode mode = FormatMode::Catalogue;

    // The defaults. The frame rate is multiplied by 1000, and bit rates are in bit/s.
    CString EncVideoEncoder, EncFrameRate, EncVideoBitrate;
    CString EncAudioEncoder, EncSampleRate, EncChannels, EncAudioBitrate;
    // Lists of items that are separated by commas.
    CString VideoEnclist, FrameRate, Resolution, VideoBitrate;
    CString AudioEnclist, SampleRate, Channel, AudioBitrate;

    // The default size, which no program uses.
    CString EncWidth, EncHeight;
};

// Skips entries without a name or an extension. Returns nothing for an invalid document.
std::vector<FormatInfo> ParseCatalogue(const CString& xml);
// Returns the devices, or the files. The program's own two formats come first and Flash last.
std::vector<FormatInfo> LoadCatalogue(OutputKind kind);
// Returns null if there is no such picture.
ImagePtr LoadFormatImage(const CString& icon);
