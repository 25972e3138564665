// Converts films from one format to another, cuts parts out of them, and replaces their sound.
#pragma once

#include <atomic>
#include <functional>

#include "framework/geometry.h"
#include "framework/progresscallback.h"
#include "framework/text.h"

// Set by a conversion if the source was truncated or partly unreadable. The result then contains the readable
// parts. Reset it before you start a conversion whose result is shown to the user.
inline std::atomic<bool> ConvertedDamagedSource = false;

// Runs the work, and meanwhile looks for damage in the films that the work doesn't notice, between these
// times in milliseconds. The search may take longer, so the work must report its progress to the callback
// that it gets. Returns the result of the work, or false if `onProgress` ends the search. `streams`: see
// IsFilmDamaged.
bool RunAndFindDamage(const CStringArray& films, const ProgressCallback& onProgress,
                      const std::function<bool(const ProgressCallback& onProgress)>& work, int64_t fromMs = 0,
                      int64_t toMs = -1, const CString& streams = {});

// These functions replace an existing target only by a complete film.

// Converts any film to one of these formats.
[[nodiscard]] bool ConvertFilm(const CString& source, const CString& target,
                               const ProgressCallback& onProgress);
// Takes only the engine's inputs and their options, such as "-ss", "2", "-i", source. The format of the
// target determines the encoders.
[[nodiscard]] bool EncodeFilm(const CStringArray& inputs, const CString& target,
                              const ProgressCallback& onProgress);
// Returns the engine's video filter for films whose frames have another size than the pictures. It adds black
// bars if the shape differs, and uses the colour matrix and the range that players assume for the size.
CString FitFilter(CSize picture, CSize frame);
// Returns whether films of this format are always smaller, as those for old phones.
bool ShrinksPictures(const CString& path, CSize picture);
// Returns false for formats that can only be read, such as WebM.
bool CanWriteFilm(const CString& path);
// Encodes the part of a film between these times, in milliseconds; -1 stands for the end. Pictures that start
// after `lastMs` are left out. Without it, one that starts just before the end of an uneven film's part could
// replace the last one, because the times are rounded to whole frames.
[[nodiscard]] bool EncodePart(const CString& film, int64_t fromMs, int64_t toMs, const CString& target,
                              const ProgressCallback& onProgress, int64_t lastMs = -1);
// Replaces the sound of a film, and copies the pictures without encoding them.
[[nodiscard]] bool AddSoundToFilm(const CString& film, const CString& sound, const CString& target,
                                  const ProgressCallback& onProgress);

enum class Inputs
{
    Source,
    OwnParts // of an interrupted recording; they end within a frame, which isn't reported as damage
};
// Runs the conversion engine with these arguments, and sets ConvertedDamagedSource.
[[nodiscard]] bool RunEngine(CStringArray arguments, const CString& target,
                             const ProgressCallback& onProgress, Inputs inputs = Inputs::Source);
