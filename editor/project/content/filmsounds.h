// The picture and the sound of a film are clips on two tracks. They are in sync if both play the same part of
// the file at the same time. A sound belongs to the lowest picture that is in sync with it. The sounds that
// belong to no picture are voice-overs and music.
#pragma once

#include <set>
#include <string_view>
#include <unordered_map>

#include "editor/project/content/picturemap.h"

// Finds the sounds that are out of sync. Use one object for all sounds of a sequence that doesn't change
// meanwhile, because it lists the pictures only once.
class SoundSync
{
public:
    explicit SoundSync(const Sequence& sequence) : sequence(sequence) {}

    // Returns whether some of its pictures are on the timeline, but at other times.
    bool IsOutOfSync(const TimelineItem& sound);

private:
    bool ShowsPicturesOf(const TimelineItem& sound);

    const Sequence& sequence;
    bool hasPictures = false;
    std::unordered_map<std::string_view, std::vector<const TimelineItem*>> pictures; // by their paths
};
inline bool IsOutOfSync(const Sequence& sequence, const TimelineItem& sound)
{
    return SoundSync(sequence).IsOutOfSync(sound);
}

// Returns the sounds that belong to this clip on this track, or to a part of it. Their times are relative to
// its start.
std::vector<TimelineItem> SoundsOf(const Sequence& sequence, int track, const TimelineItem& clip);

// Speech is cut and moved together with its pictures, word by word. Music plays on without a cut, and only
// moves with the picture on which it starts.
enum class SoundUse
{
    Unknown,
    Speech,
    Music
};
// Also looks at other clips of the same file.
SoundUse UseOf(const Sequence& sequence, const TimelineItem& sound);
void SetUse(Sequence& sequence, const CString& path, SoundUse use);

// Moves, divides or removes the sounds together with the pictures to which they belong, except for those that
// the edit itself has put somewhere. A sound that doesn't fit on its track moves to another one. Returns
// false if there was no track for a sound. A locked track doesn't change. If something on it would have
// moved, its name is added to `leftBehind`. The files of voice-overs and music are added to `unknown` if it
// makes a difference which of them they are. `keepsVoices` is for a still picture that gets another length:
// the user fits it to the voice, so a voice that lies only on such pictures isn't cut.
bool FollowSounds(Sequence& sequence, const Sequence& before, const PictureMap& map,
                  std::set<CString>& leftBehind, std::set<CString>& unknown, bool keepsVoices);

// A recording and the film that a webcam has made beside it have the same voice. If an edit has brought both
// together, the sound of the webcam is switched off. If it has separated them, the sound is switched on
// again. A choice of the user stays.
void HearVoicesOnce(Sequence& sequence, const Sequence& before);
