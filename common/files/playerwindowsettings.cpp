#include "common/files/playerwindowsettings.h"

#include "common/files/settings.h"

// recorder/settings/pages/playsettingspage.cpp writes these keys and explains them.
PlayerWindowSettings ReadPlayerWindowSettings(std::string_view path)
{
    const char* const section = "QDEPlaySettings";
    PlayerWindowSettings settings;
    settings.title = ReadProfileString(path, section, "chuangkoubiaoti");
    // If several are set, the last one counts.
    if (ReadProfileBool(path, section, "putong")) settings.mode = PlayerWindowSettings::Normal;
    if (ReadProfileBool(path, section, "quanping")) settings.mode = PlayerWindowSettings::FullScreen;
    settings.noBorder = ReadProfileBool(path, section, "quchuchuangkoubiankuang");
    settings.backgroundColor = COLORREF(ReadProfileInt(path, section, "beijingse"));
    settings.imageFile = ReadProfileString(path, section, "tupianwenjian");
    for (size_t i = 0; i < settings.playControls.size(); ++i)
        settings.playControls[i] =
            uint8_t(ReadProfileInt(path, section, Format("bofangkongzhi%d", int(i) + 1)));
    return settings;
}
