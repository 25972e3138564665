#include "editor/production/soundreminder.h"

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "editor/places.h"

SoundReminder::SoundReminder()
    : file(ReadProfileString(Places().LogConfigPath(), "AferCreation", "SoundFile"))
{
    if (!file.empty() && !FileExists(file)) SetFile({});
    player.Init();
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
