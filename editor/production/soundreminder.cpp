#include "editor/production/soundreminder.h"

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "editor/places.h"
#include "skin/windows/askwithcancel.h"

SoundReminder::SoundReminder()
    : file(ReadProfileString(Places().LogConfigPath(), "AferCreation", "SoundFile"))
{
    player.Init();
    if (file.empty()) return;
    // After Cancel, the file may still be there.
    if (AskWithCancel("Loading ...", [path = file] { return FileExists(path); }) == false) SetFile({});
}

void SoundReminder::SetFile(const CString& path)
{
    file = path;
    WriteProfileString(Places().LogConfigPath(), "AferCreation", "SoundFile", file);
}

bool SoundReminder::Play()
{
    return playing = FileExists(file) && SUCCEEDED(player.Open(file));
}

void SoundReminder::Stop()
{
    playing = false;
    player.Stop();
}

void SoundReminder::Repeat()
{
    if (playing && player.IsComplete()) Play();
}
