// The picture and the sound of a film are clips on two tracks. They are in sync if both play the same part of
// the file at the same time. A sound belongs to the lowest film that is in sync with it. The sounds that
// belong to no film are voice-overs and music.
#pragma once

#include <map>
#include <string_view>
#include <unordered_map>

#include "editor/project/content/clipshifts.h"

// Finds the sounds that are out of sync. Use one object for all sounds of a sequence that doesn't change
// meanwhile, because it reads the films only once.
class SoundSync
{
public:
    explicit SoundSync(const Sequence& sequence) : sequence(sequence) {}

    // Returns whether some of its pictures are on the timeline, but at other times.
    bool IsOutOfSync(const TimelineItem& sound);

private:
    bool ShowsPicturesOf(const TimelineItem& sound);

    const Sequence& sequence;
    bool hasFilms = false;
    std::unordered_map<std::string_view, std::vector<const TimelineItem*>> films; // by their paths
};
inline bool IsOutOfSync(const Sequence& sequence, const TimelineItem& sound)
{
    return SoundSync(sequence).IsOutOfSync(sound);
}

// Returns the sounds that belong to the film on this track, or to a part of it. Their times are relative to
// its start.
std::vector<TimelineItem> SoundsOf(const Sequence& sequence, int track, const TimelineItem& film);

// Call it after a film was added with its sounds. If a recording and the film that a webcam has made beside
// it play together, the voice would be heard twice. So this sets the volume of the webcam's sound to 0.
// Sounds that don't play together with the added film keep the volume that the user has chosen.
void SilenceRepeatedVoice(Sequence& sequence, const TimelineItem& added);
// Call it after a film was moved or copied with its sounds. `former` is the film before the move, or the
// original. If the voice was already heard twice there, the user has chosen that.
void SilenceRepeatedVoice(Sequence& sequence, const TimelineItem& moved, const Sequence& before,
                          const TimelineItem* former);
// Returns the silent sounds of webcam films, by their paths. Beside them, the same voice is heard from the
// recording, or from nowhere.
std::map<CString, std::vector<Element>> SilentWebcams(const Sequence& sequence, bool isVoiceHeard = false);

// Moves or removes the sounds that belonged to the clips before the edit, and adds the sounds `brought` at
// their start times. If other sounds follow, speech is divided like its pictures. Music moves like the
// picture on which it starts. A sound that doesn't fit on its track moves to another one. Locked tracks don't
// change. Returns false if there was no track for a sound.
bool TakeSoundsAlong(Sequence& sequence, const Sequence& before, const ClipShifts& shifts,
                     const FollowingSounds& following, std::vector<TimelineItem> brought = {});

// Returns the source files of the sounds that belong to no film and would end up differently as speech.
std::set<CString> SoundsOfUnknownUse(const Sequence& before, const Sequence& after, const ClipShifts& shifts);
