// The bytes of the files beside the ".umproj" file. Nothing here needs Windows.
#pragma once

#include <span>

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/clipboxrecord.h"

struct CompanionFormat
{
    unsigned part;
    const char* extension;
    CString (*store)(const ProjectContent& content);
    // False, with the content as it was, when the bytes are damaged. Effect sets go to the tracks that name
    // them.
    bool (*load)(std::string_view bytes, ProjectContent& content);
    // Takes the records before the damage. Only the lists of long texts have one.
    void (*salvage)(std::string_view bytes, ProjectContent& content) = nullptr;
};
std::span<const CompanionFormat> CompanionFormats();

// A ".cap" file by itself. Of a damaged one, the captions before the damage are read.
CString StoreCaptionList(const std::vector<CaptionItem>& captions);
std::vector<CaptionItem> SalvageCaptionList(std::string_view bytes);

// The recordings list.
constexpr char ClipBoxExtension[] = ".clx";
CString StoreClipBox(const std::vector<ClipboxRecord>& records);
std::optional<std::vector<ClipboxRecord>> LoadClipBox(std::string_view bytes);
