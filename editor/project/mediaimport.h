// Creates timeline items from media files.
#pragma once

#include <stop_token>

#include "editor/project/content/timelineitem.h"

// Uses the extension. Unknown files are treated as films.
ItemKind ClassifyMediaFile(std::string_view path);

// A project can only store TimelineItem::LongestPath bytes. Returns a longer path with the short names that
// Windows gives to folders and files, if they exist.
CString StorablePath(const CString& path);
// Returns the original path of an existing file.
CString PathWithLongNames(const CString& stored);

// Uses the disk. Such a recording can only be played.
bool IsEncryptedRecording(const CString& path);

// Returns the items for the pictures, followed by those for the sound, all with the start time 0. A film has
// several with pictures if it shows, for example, the screen and the camera. Returns nothing if the file
// can't be read, its StorablePath is too long, or the token is stopped. Call it on a worker thread.
std::vector<TimelineItem> BuildItemsFromMedia(const CString& path, std::stop_token stop = {});
