#include "spare/recorder/settings/compresssettingspage.h"

#include "spare/recorder/settings/resource.h"

CompressSettingsPage::CompressSettingsPage(RecorderSettings& settings, HWND parent)
    : SettingsPageBase(IDD_COMPRESS_PAGE, settings, parent)
{
    Choice(IDC_LOSSLESS, pictures);
    Choice(IDC_SOUND_COMPRESSED, sound);
}

void CompressSettingsPage::LoadSettings()
{
    pictures = settings.compression;
    sound = settings.uncompressedSound;
}

bool CompressSettingsPage::SaveSettings()
{
    settings.compression = pictures;
    settings.uncompressedSound = sound == 1;
    return settings.SaveCompressSettings();
}
