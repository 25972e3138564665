// Decodes a film only to find out whether it is damaged. Copying packets doesn't notice damage inside them,
// and for WMV files, normal decoding hides most of it.
#pragma once

#include <functional>
#include <stop_token>

#include "framework/progresscallback.h"
#include "framework/text.h"

// Returns whether the decoders find faults between these times, in milliseconds; -1 stands for the end. One
// changed byte may still give a valid picture or sound, which no decoder notices. Uses several processors,
// whose threads also call the callback. `streams` are a map of the engine, such as "0:a" for all sounds,
// which takes much less time. Without it, the pictures and one sound are decoded, as in a conversion.
bool IsFilmDamaged(const CString& path, std::stop_token stop = {}, int64_t fromMs = 0, int64_t toMs = -1,
                   const std::function<void(double done)>& onProgress = {}, const CString& streams = {});

// Runs the search on another thread during the work. Returns false if the work fails, or if the callback,
// which may be empty, ends the search.
bool RunWithSearch(const std::function<bool()>& work, std::function<void(std::stop_token)> search,
                   const ProgressCallback& onProgress);
