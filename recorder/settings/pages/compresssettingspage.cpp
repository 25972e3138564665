/*
 * Copies two choices between the settings and the page, then stores them.
 */
#include "recorder/settings/pages/compresssettingspage.h"

#include "recorder/settings/resource.h"

CompressSettingsPage::CompressSettingsPage(RecorderSettings& settings)
    : SettingsPageBase(IDD_COMPRESS_PAGE, settings)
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
    // The flag is loaded as index 0 or 1, so only 1 means uncompressed. No selection counts as
    // compressed.
    settings.uncompressedSound = sound == 1;
    return settings.SaveCompressSettings();
}
