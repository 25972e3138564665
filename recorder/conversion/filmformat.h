// How the recorder encodes the films of its formats.
#pragma once

#include <cmath>

#include "framework/geometry.h"
#include "recorder/settings/outputformat.h"

struct FilmFormat
{
    OutputFormat format;
    // An unfinished MP4 or 3GP file can't be played, so another format is used until the end.
    const char* partEnding;
    const char *pictureOptions, *soundOptions;
    CSize size; // for formats that only support one size
    double highestRate = INFINITY;
};

inline const FilmFormat FilmFormats[] = {
    {OutputFormat::Avi, ".part.avi", "-c:v mpeg4 -q:v 2", "-b:a 128k"},
    {OutputFormat::Wmv, ".part.wmv", "-c:v wmv2 -q:v 2", "-b:a 128k"},
    {OutputFormat::Flv, ".part.flv", "-c:v flv -q:v 2", "-ar 44100 -b:a 128k -flvflags add_keyframe_index"},
    {OutputFormat::Mp4, ".part.mkv", "-c:v libx264 -preset superfast -bf 0 -threads 4 -crf 20",
     "-movflags +faststart"},
    {OutputFormat::ThreeGp, ".part.mkv", "-c:v h263 -b:v 384k -maxrate 384k -bufsize 768k",
     "-ar 8000 -ac 1 -b:a 12200", CSize(352, 288), 30}};

// Returns null for other files.
const FilmFormat* FilmFormatOf(const CString& path);
// Returns how many pictures become one of the film, so that its rate isn't too high.
int StepFor(const FilmFormat& format, double frameRate);

// Adds options, which are separated by blanks, to the arguments of the engine.
CStringArray operator+(CStringArray arguments, std::string_view more);
