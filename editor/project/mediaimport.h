// From a media file to the items that stand for it on the timeline.
#pragma once

#include <stop_token>

#include "editor/project/content/timelineitem.h"

constexpr int64_t PictureLengthMs = 5000;

// By the extension; what is unknown counts as a film.
ItemKind ClassifyMediaFile(std::string_view path);

// An item for the picture, then those for the sound, all starting at 0; none when the file cannot be read
// its path is too long for a project, or the token stops the reading. It opens the file: call it on a worker.
std::vector<TimelineItem> BuildItemsFromMedia(const CString& path, std::stop_token stop = {});
