// Converts the content to and from the files that accompany the ".umproj" file. Nothing here needs Windows.
#pragma once

#include <span>

#include "editor/project/content/projectcontent.h"
#include "editor/project/files/clipboxrecord.h"

struct CompanionFormat
{
    unsigned part;
    const char* extension;
    CString (*store)(const ProjectContent& content);
    // Replaces the records of the content. If the bytes are damaged, reads those before the damage and
    // returns false. Effect sets are assigned to the tracks that contain their names.
    bool (*load)(std::string_view bytes, ProjectContent& content);
};
std::span<const CompanionFormat> CompanionFormats();

// Convert a separate ".cap" file. Salvage reads the captions before a damage.
CString StoreCaptionList(const std::vector<CaptionItem>& captions);
std::vector<CaptionItem> SalvageCaptionList(std::string_view bytes);

// The list of the clip box.
constexpr char ClipBoxExtension[] = ".clx";
CString StoreClipBox(const std::vector<ClipboxRecord>& records);
std::optional<std::vector<ClipboxRecord>> LoadClipBox(std::string_view bytes);
