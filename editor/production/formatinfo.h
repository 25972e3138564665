// The catalogues of file formats and devices: datas/Datas/format01.xml says how they are written.
#pragma once

#include "common/drawing/images.h"
#include "editor/render/exportsettings.h"

// Its texts are as the catalogue has them.
struct FormatInfo
{
    CString name, description;
    CString Format; // the extension, with its dot
    CString icon, Options;
    FormatMode mode = FormatMode::Catalogue;

    // The defaults: the frame rate times 1000, bit rates in bit/s.
    CString EncVideoEncoder, EncFrameRate, EncVideoBitrate;
    CString EncAudioEncoder, EncSampleRate, EncChannels, EncAudioBitrate;
    // The lists, with commas between their items.
    CString VideoEnclist, FrameRate, Resolution, VideoBitrate;
    CString AudioEnclist, SampleRate, Channel, AudioBitrate;
};

// Entries without a name or an extension are left out; a damaged text has none.
std::vector<FormatInfo> ParseCatalogue(const CString& xml);
// That of the devices, or that of the files with the program's own two formats first and Flash last.
std::vector<FormatInfo> LoadCatalogue(OutputKind kind);
// Null when there is none of that name.
ImagePtr LoadFormatImage(const CString& icon);
