#include "recorder/settings/recordersettings.h"

#include <algorithm>
#include <cstdlib>

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/text/strings.h"
#include "framework/wide.h"
#include "recorder/settings/settingssection.h"

namespace {

using Option = SettingsSection::Option;
using KeyIndexes = std::array<int, HotKeyCount>;

SettingsSection BaseSection(RecorderSettings& settings, CString& rate, int& format)
{
    SettingsSection section{"BaseSettings",
                            {{"wenjianming", &settings.recordingPath},
                             {"linshiwenjianjia", &settings.outputFolder},
                             {"tongshiluzhishengyin", &settings.recordSound},
                             {"tongshiluzhiguangbiao", &settings.recordCursor},
                             {"luzhishipin", &settings.recordVideo},
                             {"luzhitoumingchuangti", &settings.recordLayeredWindows},
                             {"luzhipinlv", &rate}}};
    for (const OutputFormatInfo& info : OutputFormats)
        section.entries.push_back({info.key, Option{&format, int(info.format)}});
    return section;
}

SettingsSection CompressSection(int& pictures, int& uncompressedSound)
{
    return {"WQZRecordSettings",
            {{"wusunyasuo", Option{&pictures, 0}},
             {"zhongduwusunyasuo", Option{&pictures, 1}},
             {"yousunyasuo", Option{&pictures, 2}},
             {"yasuo", Option{&uncompressedSound, 0}},
             {"buyasuo", Option{&uncompressedSound, 1}}}};
}

SettingsSection DestinationSection(RecorderSettings& settings)
{
    return {"RecordDest",
            {{"zhenggepingmu", Option{&settings.captureMode, CaptureFullScreen}},
             {"zhidingchuangkou", Option{&settings.captureMode, CaptureWindow}},
             {"shexiangtou", Option{&settings.captureMode, CaptureWebcam}},
             {"zhidingpingmuquyu", Option{&settings.captureMode, CaptureRange}},
             {"zuoshangjiaoX", &settings.range.left},
             {"Y1", &settings.range.top},
             {"youxiajiaoX", &settings.range.right},
             {"Y2", &settings.range.bottom},
             {"changyongshipinxuanzhuan", &settings.rotation},
             {"luxiangqianxianshi", &settings.showAreaBefore},
             {"luxiangshitishisheding", &settings.showAreaWhile},
             {"luxiangshixianshishengyin", &settings.showAudioGraph},
             {"qiyongteshushezhi", &settings.ensureVideo},
             {"tingzhiluxianghouzanshi", &settings.noFinalProcessing},
             {"luxiangshiyincangben", &settings.hideWhileRecording},
             {"luzhishexiangtou", &settings.recordWebcam},
             {"shexiangtou_bianhao", &settings.webcamNumber},
             {"shexiangtou_kuan", &settings.webcamWidth},
             {"shexiangtou_gao", &settings.webcamHeight},
             {"shexiangtou_zhiliang", &settings.webcamQuality},
             {"shexiangtou_LuYin", &settings.webcamSound}}};
}

SettingsSection ShortcutSection(HotKeys& keys, KeyIndexes& indexes)
{
    // The numbers of the actions in the file have this order.
    constexpr std::pair<const char*, HotKeyAction> actions[] = {
        {"kaishitingzhiluxiang", StartStopKey}, {"zantingjixuluxiang", PauseKey},
        {"zantingshidanzhenglu", OneFrameKey},  {"dakaiguanbipingmu", DrawingKey},
        {"yincangtuopantubiao", TrayIconKey},   {"pingmuhuabangongjuxiang", ToolboxKey},
        {"zailuxiangshizengjiabiaoji", MarkKey}};
    SettingsSection section{"Shortcut"};
    int number = 0;
    for (const auto& [key, action] : actions) {
        ++number;
        section.entries.insert(section.entries.end(), {{key, &indexes[action]},
                                                       {Format("Ctrl%d", number), &keys[action].ctrl},
                                                       {Format("Alt%d", number), &keys[action].alt},
                                                       {Format("Shift%d", number), &keys[action].shift}});
    }
    return section;
}

SettingsSection TimeSection(RecorderSettings& settings)
{
    TimeStampStyle& stamp = settings.timeStamp;
    return {"ShowTimeSetting",
            {{"zaimeizhengshangxianshi", &settings.showTime},
             {"Xzuobiao", &stamp.x},
             {"Yzuobiao", &stamp.y},
             {"shuipingjuli", &stamp.width},
             {"chuizhijuli", &stamp.height},
             {"ziti", &stamp.font},
             {"zitiyanse", &stamp.textColor},
             {"beijingse", &stamp.backgroundColor},
             {"shifouxianshibeijingse", &stamp.fillBackground}}};
}

// The file contains the bits and the rate as indexes of their lists.
SettingsSection SoundSection(RecorderSettings& settings, int& bitsIndex, int& rateIndex)
{
    return {"SoundSettings",
            {{"weishu", &bitsIndex},
             {"pinlv", &rateIndex},
             {"zidongzengjiashubiao", &settings.clickSound},
             {"bahuatongshengyinbo", &settings.playMicrophone},
             {"shengyinlaiyuan", &settings.soundSource},
             {"yinliang", &settings.volume},
             {"morenluyinshebei", &settings.soundDevice}}};
}

SettingsSection CaptionSection(CaptionOverlaySettings& caption)
{
    return {"UserInfoEdit",
            {{"xianshiwenzi", &caption.showText},
             {"Xzuobiao1", &caption.textX},
             {"Yzuobiao1", &caption.textY},
             {"shuipingjuli", &caption.textWidth},
             {"chuizhijuli", &caption.textHeight},
             {"xianshineirong", &caption.text},
             {"ZiTi", &caption.font},
             {"ZiTiyanse", &caption.fontColor},
             {"beijingse", &caption.backgroundColor},
             {"shifouxianshiwenzibeijingse", &caption.fillBackground},
             {"xianshituxing", &caption.showImage},
             {"Xzuobiao2", &caption.imageX},
             {"Yzuobiao2", &caption.imageY},
             {"suijibianhuashijian", &caption.changeInterval},
             {"toumingdu", &caption.transparency},
             {"toumingse", &caption.transparentColor},
             {"tuxingwenjian", &caption.imageFile}}};
}

LOGFONTW SystemFont()
{
    LOGFONTW font{};
    GetObjectW(GetStockObject(SYSTEM_FONT), sizeof font, &font);
    return font;
}

// Returns 0 if the index is invalid.
int ValueAt(std::span<const int> list, int index)
{
    return size_t(index) < list.size() ? list[index] : 0;
}

bool HasEqualKeys(const HotKeys& keys)
{
    return std::ranges::any_of(keys, [&](const HotKey& key) { return std::ranges::count(keys, key) > 1; });
}

} // namespace

void RecorderSettings::LoadAll()
{
    LoadBaseSettings();
    LoadCompressSettings();
    LoadRecordDest();
    LoadShortcuts();
    LoadShowTimeSettings();
    LoadSoundSettings();
    LoadSplitFileSettings();
    LoadUserInfoSettings();
}

void RecorderSettings::RepairSettings()
{
    frameRate = frameRate >= 1 ? std::min(frameRate, HighestRate) : UsualRate;
    if (HasEqualKeys(hotKeys)) hotKeys = DefaultHotKeys;
    if (sampleRate == 0) sampleRate = SampleRates.back();
    if (bitsPerSample == 0) bitsPerSample = SampleBits.back();
    CreateDirectoryW(WidePath(outputFolder).c_str(), nullptr);
}

void RecorderSettings::LoadBaseSettings()
{
    CString rate;
    int format = int(outputFormat);
    BaseSection(*this, rate, format).Read(iniPath);
    frameRate = std::strtof(rate.c_str(), nullptr);
    outputFormat = OutputFormat(format);
    if (outputFolder.empty() || !IsFolder(outputFolder)) outputFolder = usualFolder;
}

bool RecorderSettings::SaveBaseSettings()
{
    CString rate = Format("%.2f", frameRate);
    int format = int(outputFormat);
    return BaseSection(*this, rate, format).Write(iniPath);
}

void RecorderSettings::LoadCompressSettings()
{
    int uncompressed = uncompressedSound;
    CompressSection(compression, uncompressed).Read(iniPath);
    uncompressedSound = uncompressed;
}

bool RecorderSettings::SaveCompressSettings()
{
    int uncompressed = uncompressedSound;
    return CompressSection(compression, uncompressed).Write(iniPath);
}

void RecorderSettings::LoadRecordDest()
{
    DestinationSection(*this).Read(iniPath);
    rotation = 0;
}

bool RecorderSettings::SaveRecordDest()
{
    return DestinationSection(*this).Write(iniPath);
}

void RecorderSettings::LoadShortcuts()
{
    KeyIndexes indexes{};
    ShortcutSection(hotKeys, indexes).Read(iniPath);
    for (size_t i = 0; i < indexes.size(); ++i) hotKeys[i].code = KeyCodeOfIndex(indexes[i]);
}

bool RecorderSettings::SaveShortcuts()
{
    KeyIndexes indexes{};
    for (size_t i = 0; i < indexes.size(); ++i) indexes[i] = IndexOfKeyCode(hotKeys[i].code);
    return ShortcutSection(hotKeys, indexes).Write(iniPath);
}

void RecorderSettings::LoadShowTimeSettings()
{
    timeStamp.font = SystemFont();
    TimeSection(*this).Read(iniPath);
}

bool RecorderSettings::SaveShowTimeSettings()
{
    return TimeSection(*this).Write(iniPath);
}

void RecorderSettings::LoadSoundSettings()
{
    int bitsIndex = 0, rateIndex = 0;
    const SettingsSection section = SoundSection(*this, bitsIndex, rateIndex);
    section.Read(iniPath);
    // If a key is missing, the default isn't the lowest quality.
    const auto has = [&](const char* key) { return !ReadProfileString(iniPath, section.name, key).empty(); };
    bitsPerSample = has("weishu") ? ValueAt(SampleBits, bitsIndex) : 0;
    sampleRate = has("pinlv") ? ValueAt(SampleRates, rateIndex) : 0;
    if (volume < 0 || volume > 100) volume = 100;
}

bool RecorderSettings::SaveSoundSettings()
{
    int bitsIndex = FindIntInArray(SampleBits, bitsPerSample);
    int rateIndex = FindIntInArray(SampleRates, sampleRate);
    return SoundSection(*this, bitsIndex, rateIndex).Write(iniPath);
}

void RecorderSettings::LoadSplitFileSettings()
{
    int megabytes = 0, minutes = 0;
    SettingsSection{
        "SplitFile",
        {{"genjuwenjiandaxiao", &splitBySize}, {"wenjiandaxiao", &megabytes}, {"luxiangshichang", &minutes}}}
        .Read(iniPath);
    if (splitBySize)
        splitValue = megabytes >= 5 && megabytes <= 2000 ? megabytes : 5;
    else
        splitValue = minutes > 0 ? minutes : 60;
}

void RecorderSettings::LoadUserInfoSettings()
{
    caption.font = SystemFont();
    CaptionSection(caption).Read(iniPath);
    caption.changeInterval = std::max(caption.changeInterval, 1);
    caption.transparency = std::clamp(caption.transparency, 0, 100);
}

bool RecorderSettings::SaveUserInfoSettings()
{
    return CaptionSection(caption).Write(iniPath);
}
