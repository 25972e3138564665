// The records on the timeline besides clips. Cursor effects and quizzes have the same types as in recordings.
#pragma once

#include "editor/effects/frames/effectparams.h"
#include "editor/effects/overlays/callouttextstyle.h"
#include "editor/effects/overlays/captionstyle.h"
#include "editor/project/content/timespan.h"
#include "recfile/overlays/cursoreffect.h"
#include "recfile/quiz/quizitem.h"

// A record that starts or ends between two frames of the project does so at the next frame, because nobody
// has seen the pictures in between. But an edit may have put its edge exactly where one of them begins. Then
// the time of the edge is also stored here, so that the exception ends when the user changes it.
struct ExactEdges
{
    int64_t startMs = -1, endMs = -1;
    bool operator==(const ExactEdges&) const = default;
};

// A part of a clip's original picture: a corner and the two sides that begin there, in percent of the width
// and height.
struct PictureArea
{
    FloatPoint corner, alongX, alongY;
    bool operator==(const PictureArea&) const = default;
};

struct MarkerItem
{
    int64_t startMs = 0;
    CString name, note;
    bool operator==(const MarkerItem&) const = default;
};

struct CaptionItem
{
    TimeSpan Span() const { return {startMs, startMs + durationMs}; }
    bool Covers(int64_t ms) const { return startMs >= 0 && startMs <= ms && ms < startMs + durationMs; }
    // Returns which part of the motion is over, from 0 to 1.
    float MotionTimeAt(int64_t ms) const
    {
        return float(ms - startMs + motionBeforeMs) / float(motionBeforeMs + durationMs + motionAfterMs);
    }

    int64_t startMs = 0; // -1: no time set yet
    int64_t durationMs = 4000;
    CaptionStyle style; // includes the text
    // If an edit has divided the caption: how much of the motion belongs to the other parts.
    int64_t motionBeforeMs = 0, motionAfterMs = 0;
    ExactEdges exactEdges;
    bool operator==(const CaptionItem&) const = default;
};

enum class ClickAction : uint8_t
{
    Continue,
    GoToFrame,
    GoToLabel,
    OpenLink,
    Last = OpenLink // Projects store the numbers, so add new actions only at the end.
};

// If a new member of a callout or a caption can hide something, IsCover in shownpictures.cpp must know it, so
// that it always stays on its pictures.
struct CalloutItem
{
    TimeSpan Span() const { return {startMs, startMs + durationMs}; }
    bool Covers(int64_t ms) const { return startMs <= ms && ms < startMs + durationMs; }

    int64_t startMs = 0, durationMs = 5000;
    CString name;
    CString shapeKey; // 36 characters; key of the outline in the shape library
    CString text;
    TextFont font;
    ColorRef textColor = 0;
    CalloutTextStyle style;
    CString imagePath;
    FloatRect rect{10, 10, 10, 10}; // After the user has changed it or the start, call PutOnPicture.
    float fadeOutSeconds = 0;       // The properties dialog shows it, but nothing fades.
    // The id of the track with the picture on which the user has put it. Empty stands for the main track.
    CString pictureTrackId;

    // No program uses these four. They are kept, because existing projects may contain them.
    bool flashHotSpot = false, pauseAtEnd = false;
    ClickAction clickAction = ClickAction::Continue;
    CString actionTarget; // at most 259 bytes

    ExactEdges exactEdges;
    // What the user has covered, if the rectangle had to grow because the picture was turned or cropped.
    PictureArea chosenArea;

    bool operator==(const CalloutItem&) const = default;
};

// An effect or zoom on a video track.
struct EffectEntry
{
    static constexpr size_t LongestName = 39; // bytes

    // Returns the time in which it is visible. The timeline doesn't show the lead-in and the lead-out.
    TimeSpan Span() const { return {startMs - leadMs, startMs + durationMs + tailMs}; }
    bool Covers(int64_t ms) const { return Span().startMs <= ms && ms < Span().endMs; }

    int64_t startMs = 0, durationMs = 5000;
    int64_t leadMs = 0, tailMs = 0;
    CString label;
    PixelRect rect; // percent of the clip's picture; empty stands for all of it
    int effectId = 0;
    CString effectName; // the name or the type key of the effect
    EffectParams params;
    ExactEdges exactEdges;
    PictureArea chosenArea; // like that of a callout
    bool operator==(const EffectEntry&) const = default;
};

struct EffectSet
{
    CString setName;                  // unique; connects the set with its track in the files
    std::vector<EffectEntry> entries; // sorted by their start times
    bool operator==(const EffectSet&) const = default;
};
