#include "spare/editor/project/mediacategories.h"

#include "common/files/mediatypes.h"

MediaCategory ClassifyByExtension(std::string_view fileName)
{
    constexpr std::pair<MediaCategory, const char*> lists[]{
        {SoundMedia, "*.cda;*.mid;*.midi;*.kar;*.miz;*.mp3;*.mp2;*.mp1;*.aac;*.apl;*.vlb;*.ogg;*.wma;*.snd"},
        {MidiMedia, "*.rmi"},
        {PictureMedia, "*.bmp;*.gif;*.ico;*.wmf;*.jpg;*.jpeg;*.pcx;*.png;*.tif"},
        {PlainTextMedia, "*.txt"},
        {RichTextMedia, "*.rtf"},
        {VideoMedia, "*.avi;*.wmv;*.asf;*.mpg;*.mpeg;*.mkv"},
        {StreamedMedia, "*.rm;*.ram;*.rmvb;*.dat;*.vob"},
        {FlashMedia, "*.flv;*.swf"},
        {DocumentMedia, "*.htm;*.html;*.mht;*.doc;*.dot;*.rft;*.wri;*.xls;*.xlt;*.ppt;*.pps;*.pot"},
    };
    const size_t dot = fileName.rfind('.');
    if (dot == fileName.npos || dot == 0) return UnknownMedia; // the name starts with its only dot
    for (const auto& [category, list] : lists)
        if (MatchExtensionList(fileName.substr(dot + 1), list)) return category;
    return UnknownMedia;
}

bool MatchExtensionList(std::string_view extension, std::string_view list)
{
    return HasTypeOf("." + CString(extension), list);
}
