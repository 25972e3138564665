#include "recorder/settings/recordersettings.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "common/files/paths.h"
#include "common/files/settings.h"
#include "common/text/strings.h"
#include "framework/wide.h"
#include "media/framerate.h"
#include "recorder/settings/settingssection.h"

namespace {

using Option = SettingsSection::Option;
using KeyIndexes = std::array<int, HotKeyCount>;

SettingsSection BaseSection(RecorderSettings& settings, CString& rate, int& format)
{
    SettingsSection section{
        "BaseSettings",
        {{"wenjianming", &settings.recordingPath},                 // file name
         {"linshiwenjianjia", &settings.ChosenFolder()},           // temporary folder
         {"tongshiluzhishengyin", &settings.recordSound},          // also record sound
         {"tongshiluzhiguangbiao", &settings.recordCursor},        // also record the cursor
         {"luzhishipin", &settings.recordVideo},                   // record video
         {"luzhitoumingchuangti", &settings.recordLayeredWindows}, // record transparent windows
         {"luzhipinlv", &rate}}};                                  // recording rate
    for (const OutputFormatInfo& info : OutputFormats)
        section.entries.push_back({info.key, Option{&format, int(info.format)}});
    return section;
}

SettingsSection CompressSection(int& pictures, int& uncompressedSound)
{
    return {"WQZRecordSettings",
            {{"wusunyasuo", Option{&pictures, 0}},         // lossless compression
             {"zhongduwusunyasuo", Option{&pictures, 1}},  // medium lossless compression
             {"yousunyasuo", Option{&pictures, 2}},        // lossy compression
             {"yasuo", Option{&uncompressedSound, 0}},     // compress
             {"buyasuo", Option{&uncompressedSound, 1}}}}; // don't compress
}

SettingsSection DestinationSection(RecorderSettings& settings)
{
    return {"RecordDest",
            {{"zhenggepingmu", Option{&settings.captureMode, CaptureFullScreen}}, // whole screen
             {"zhidingchuangkou", Option{&settings.captureMode, CaptureWindow}},  // chosen window
             {"shexiangtou", Option{&settings.captureMode, CaptureWebcam}},       // camera
             {"zhidingpingmuquyu", Option{&settings.captureMode, CaptureRange}},  // chosen area of the screen
             {"zhidaozhuxianshiqi", &settings.knowsMainDisplay},                  // knows the main display
             {"zuoshangjiaoX", &settings.range.left},                             // upper left corner
             {"Y1", &settings.range.top},
             {"youxiajiaoX", &settings.range.right}, // lower right corner
             {"Y2", &settings.range.bottom},
             {"changyongshipinxuanzhuan", &settings.rotation},        // usual rotation of the video
             {"luxiangqianxianshi", &settings.showAreaBefore},        // show before recording
             {"luxiangshitishisheding", &settings.showAreaWhile},     // point out the setting while recording
             {"luxiangshixianshishengyin", &settings.showAudioGraph}, // show sound while recording
             {"qiyongteshushezhi", &settings.ensureVideo},            // use special settings
             {"tingzhiluxianghouzanshi", &settings.noFinalProcessing}, // for now, after recording
             {"luxiangshiyincangben", &settings.hideWhileRecording},   // hide this window while recording
             {"luzhishexiangtou", &settings.recordWebcam},             // record the camera
             {"shexiangtou_bianhao", &settings.webcamNumber},          // number of the camera
             {"shexiangtou_mingcheng", &settings.webcamName},          // its name
             {"shexiangtou_kuan", &settings.webcamWidth},              // its width
             {"shexiangtou_gao", &settings.webcamHeight},              // its height
             {"shexiangtou_zhiliang", &settings.webcamQuality},        // its quality
             {"shexiangtou_LuYin", &settings.webcamSound}}};           // record its sound
}

SettingsSection ShortcutSection(HotKeys& keys, KeyIndexes& indexes)
{
    SettingsSection section{"Shortcut"};
    for (int action = 0; action < HotKeyCount; ++action)
        section.entries.insert(section.entries.end(), {{HotKeyTable()[action].setting, &indexes[action]},
                                                       {Format("Ctrl%d", action + 1), &keys[action].ctrl},
                                                       {Format("Alt%d", action + 1), &keys[action].alt},
                                                       {Format("Shift%d", action + 1), &keys[action].shift}});
    return section;
}

SettingsSection TimeSection(RecorderSettings& settings)
{
    TimeStampStyle& stamp = settings.timeStamp;
    return {"ShowTimeSetting",
            {{"zaimeizhengshangxianshi", &settings.showTime},     // show on every frame
             {"Xzuobiao", &stamp.x},                              // x coordinate
             {"Yzuobiao", &stamp.y},                              // y coordinate
             {"shuipingjuli", &stamp.width},                      // horizontal extent
             {"chuizhijuli", &stamp.height},                      // vertical extent
             {"ziti", &stamp.font},                               // font
             {"zitiyanse", &stamp.textColor},                     // font colour
             {"beijingse", &stamp.backgroundColor},               // background colour
             {"shifouxianshibeijingse", &stamp.fillBackground}}}; // whether to show the background colour
}

// The file contains the bits and the rate as indexes of their lists.
SettingsSection SoundSection(RecorderSettings& settings, int& bitsIndex, int& rateIndex)
{
    return {"SoundSettings",
            {{"weishu", &bitsIndex},                               // number of bits
             {"pinlv", &rateIndex},                                // frequency
             {"zidongzengjiashubiao", &settings.clickSound},       // add the mouse automatically
             {"bahuatongshengyinbo", &settings.playMicrophone},    // play the sound of the microphone
             {"shengyinlaiyuan", &settings.soundSource},           // source of the sound
             {"yinliang", &settings.volume},                       // volume
             {"morenluyinshebei", &settings.soundDevice},          // default recording device
             {"meiyoumaikefeng", &settings.acceptsNoMicrophone}}}; // there is no microphone
}

SettingsSection CaptionSection(CaptionOverlaySettings& caption)
{
    return {"UserInfoEdit",
            {{"xianshiwenzi", &caption.showText},     // show text
             {"Xzuobiao1", &caption.textX},           // first x coordinate
             {"Yzuobiao1", &caption.textY},           // first y coordinate
             {"shuipingjuli", &caption.textWidth},    // horizontal extent
             {"chuizhijuli", &caption.textHeight},    // vertical extent
             {"xianshineirong", &caption.text},       // shown content
             {"ZiTi", &caption.font},                 // font
             {"ZiTiyanse", &caption.fontColor},       // font colour
             {"beijingse", &caption.backgroundColor}, // background colour
             {"shifouxianshiwenzibeijingse",
              &caption.fillBackground},                        // whether to show the text's background colour
             {"xianshituxing", &caption.showImage},            // show a picture
             {"Xzuobiao2", &caption.imageX},                   // second x coordinate
             {"Yzuobiao2", &caption.imageY},                   // second y coordinate
             {"tuxingkuandu", &caption.imageWidth},            // width of the picture
             {"tuxinggaodu", &caption.imageHeight},            // height of the picture
             {"suijibianhuashijian", &caption.changeInterval}, // time between random changes
             {"toumingdu", &caption.transparency},             // transparency
             {"toumingse", &caption.transparentColor},         // transparent colour
             {"tuxingwenjian", &caption.imageFile}}};          // picture file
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
    // The panel and the file round it, but the recording gets the exact rate.
    frameRate = float(av_q2d(ExactFrameRate(frameRate)));
    if (HasEqualKeys(hotKeys)) hotKeys = DefaultHotKeys();
    if (sampleRate == 0) sampleRate = UsualSampleRate;
    if (bitsPerSample == 0) bitsPerSample = UsualSampleBits;
}

void RecorderSettings::UseFolderInstead(const CString& folder)
{
    missingFolder = std::exchange(outputFolder, folder);
    if (missingFolder == outputFolder) missingFolder.clear();
    CreateDirectoryW(WidePath(outputFolder).c_str(), nullptr);
}

void RecorderSettings::LoadBaseSettings()
{
    CString rate;
    int format = int(outputFormat);
    missingFolder.clear();
    BaseSection(*this, rate, format).Read(iniPath);
    frameRate = std::strtof(rate.c_str(), nullptr);
    outputFormat = OutputFormat(format);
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
    std::array<bool, HotKeyCount> isStored{};
    const SettingsSection section = ShortcutSection(hotKeys, indexes);
    section.Read(iniPath);
    for (size_t i = 0; i < indexes.size(); ++i) {
        const HotKeyInfo& info = HotKeyTable()[i];
        isStored[i] = !ReadProfileString(iniPath, section.name, info.setting).empty();
        hotKeys[i].code = isStored[i] ? KeyCodeOfIndex(indexes[i]) : info.defaultCode;
    }
    // The settings of an earlier version lack the newer actions. Their default keys may be in use.
    for (size_t i = 0; i < indexes.size(); ++i)
        for (int index = 0; !isStored[i] && std::ranges::count(hotKeys, hotKeys[i]) > 1; ++index)
            hotKeys[i].code = KeyCodeOfIndex(index);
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
    if (!has("yinliang") || volume < 0 || volume > 100) volume = 100;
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
    SettingsSection{"SplitFile",
                    {{"genjuwenjiandaxiao", &splitBySize}, // by file size
                     {"wenjiandaxiao", &megabytes},        // file size
                     {"luxiangshichang", &minutes}}}       // length of the recording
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
