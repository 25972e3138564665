// Recordings and self-playing files have a limited size. This tells the user before the work whether a film
// will fit.
#pragma once

#include "editor/render/export/productions.h"

// Returns whether the film contains more than recorded screens, whose text must not lose any quality.
bool ShowsFilms(const ProjectContent& content);

// The last operation on each frame, as in a FramePipeline::Plan.
using FrameFinish = std::function<SharedPicture(SharedPicture)>;

// Encodes a few frames in several places of the film, and returns the probable size of all frames.
int64_t EstimateRecordingBytes(const Production& production, const FrameClock& clock, CSize size,
                               const FrameFinish& finish);

// If the film probably won't fit, asks whether to create it anyway, and throws ExportStopped if not. Throws
// an ExportFailure if it has too many frames.
void ConfirmRecordingFits(const Production& production, const ExportWriter& writer, CSize size,
                          const FrameFinish& finish);
void ConfirmRecordingFits(const Production& production, int64_t bytes);
// Throws an ExportFailure if the film has too many frames for a Flash movie.
void CheckFlashMovieFits(const Production& production, const ExportWriter& writer);
// Returns the size of the film's sound, which is 0 if the writer takes none.
int64_t SoundBytes(const Production& production, const ExportWriter& writer);
