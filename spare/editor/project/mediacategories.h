// Classifies files by their extensions.
#pragma once

#include <string_view>

enum MediaCategory
{
    UnknownMedia,
    SoundMedia,
    MidiMedia,
    PictureMedia,
    PlainTextMedia,
    VideoMedia,
    StreamedMedia,
    FlashMedia,
    DocumentMedia,
    RichTextMedia
};
MediaCategory ClassifyByExtension(std::string_view fileName);

// Returns whether a list such as "*.bmp;*.gif" contains the extension, in any case.
bool MatchExtensionList(std::string_view extension, std::string_view list);
