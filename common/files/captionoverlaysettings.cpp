#include "common/files/captionoverlaysettings.h"

#include "common/files/settings.h"
#include "common/text/textvalues.h"

// recorder/settings/recordersettings.cpp writes these keys and explains them.
void ReadCaptionOverlaySettings(std::string_view path, CaptionOverlaySettings& settings)
{
    const auto text = [&](const char* key) { return ReadProfileString(path, "UserInfoEdit", key); };
    const auto number = [&](const char* key) { return ReadProfileInt(path, "UserInfoEdit", key); };

    settings.showText = number("xianshiwenzi") != 0;
    settings.textX = number("Xzuobiao1");
    settings.textY = number("Yzuobiao1");
    settings.textWidth = number("shuipingjuli");
    settings.textHeight = number("chuizhijuli");
    ParseLogFont(text("ZiTi"), settings.font);
    settings.fontColor = COLORREF(number("ZiTiyanse"));
    settings.backgroundColor = COLORREF(number("beijingse"));
    settings.text = text("xianshineirong");

    settings.showImage = number("xianshituxing") != 0;
    settings.imageX = number("Xzuobiao2");
    settings.imageY = number("Yzuobiao2");
    settings.imageWidth = number("tuxingkuandu");
    settings.imageHeight = number("tuxinggaodu");
    settings.changeInterval = number("suijibianhuashijian");
    settings.transparency = number("toumingdu");
    settings.transparentColor = COLORREF(number("toumingse"));
    if (const CString file = text("tuxingwenjian"); !file.empty()) settings.imageFile = file;
}
