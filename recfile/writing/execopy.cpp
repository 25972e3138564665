/*
 * Rebuilds a self-playing file around a new recording. It copies what precedes the recording, lets
 * the callback append the new one, copies what follows and stores the directory with corrected
 * positions at the end.
 */
#include "recfile/writing/execopy.h"

#include <algorithm>

#include "framework/writefault.h"
#include "recfile/stored/exedirectory.h"

bool CopyAround(PartFile& target, const RecordingFile& old, const CString& player,
                const std::function<bool()>& append)
{
    const RecordingPlace& place = old.place;
    if (place.bytes == old.whole.Size()) return append();
    std::optional<ExeDirectory> directory = ReadExeDirectory(old.whole);
    const FileSource newPlayer(player);
    if (!directory || (!player.empty() && newPlayer.Size() == 0)) return false;
    // The old player ends where the first entry begins. Without a new player, the copy starts at 0
    // and keeps the old one.
    const int64_t oldPlayerEnd =
        player.empty() ? 0 : std::ranges::min(directory->entries, {}, &ExeEntry::position).position;
    target.Append(newPlayer, 0, newPlayer.Size());
    target.Append(old.whole, oldPlayerEnd, place.position - oldPlayerEnd);
    const int64_t begin = target.Size();
    if (!append()) return false;
    const int64_t end = target.Size(), oldEnd = place.position + place.bytes;
    for (ExeEntry& entry : directory->entries) {
        const bool isRecording = entry.position == place.position && entry.bytes == place.bytes;
        // Unsigned wrapping makes negative shifts work too. If a recording moves from 1000-1500 to
        // 1200-1800, an entry at 1500 moves by 300.
        entry.position += uint32_t(entry.position >= oldEnd ? end - oldEnd : begin - place.position);
        if (isRecording) entry.bytes = uint32_t(end - begin);
    }
    target.Append(old.whole, oldEnd, directory->position - oldEnd);
    directory->position = target.Size();
    if (!target.Append(StoreExeDirectory(*directory))) return false;
    if (target.Size() <= MaxRecordingBytes) return true;
    NoteWriteError(RecordingIsFull);
    return false;
}
