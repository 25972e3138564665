// Sorts files by the ending of their names.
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

// Whether the list, such as "*.bmp;*.gif", has the extension, in any case.
bool MatchExtensionList(std::string_view extension, std::string_view list);
