/*
 * Describes the forms of the older wizard as data: for each dialog template its title, settings
 * file, section and fields. ProfileFormOf in the header passes ProfileForm to FormOf together with
 * a template id, so that most dialogs need no class of their own. Classes such as EditConfigPage
 * and UserInfoOverlayDialog add behaviour and access the same fields by control id or key. A new
 * dialog of this kind needs an entry in the table and an alias in the header.
 */
#include "spare/editor/production/profiles/profilefiles.h"
#include "spare/common/drives.h"
#include "spare/editor/production/profiles/profileforms.h"

#include "common/files/drives.h"
#include "editor/places.h"
#include "editor/resource.h"
#include "framework/resources.h"

// The names of sections and keys must match existing settings files, including spelling mistakes.
Form ProfileForm(int templateId)
{
    using enum FormField::Kind;
    // The file chosen for a form decides whether its options become part of a named profile:
    // SaveAsProfile copies prodconfig.dat, but not globalconfig.dat with the web page, SCORM,
    // sound and user info settings. Keys need to differ only within a section; "bitelv" is used
    // for both Flash video and audio. A field with control id 0 has no control and is accessed by
    // its key, as UserInfoOverlayDialog does with "ZiTi". The table is built at each call, so
    // texts and paths are those of that moment. The template id must have an entry, because the
    // search result is dereferenced directly.
    const CString production = ProdConfigPath(), global = GlobalConfigPath();
    // clang-format off
    const Form forms[]{
        {IDD_EDIT_CONFIG, "", production, "Production_EditConfig", {
            {Text, IDC_CONFIG_NAME, "peizhimingcheng"},
            {Text, IDC_CONFIG_DESCRIPTION, "miaoshu"},
            {Check, IDC_CONFIG_MP3, "tongshishengchengMP"},
            {Index, IDC_CONFIG_FORMAT, "wenjiangeshi"},
            {Text, IDC_CONFIG_MP3_KIND},
            {Text, IDC_CONFIG_DEVICE}}},
        {IDD_OTHERS, "", production, "Production_Others", {
            {Check, IDC_OTHERS_INFO, "baokuoshipinheban"},
            {Check, IDC_OTHERS_COURSES, "shengchengdianzijiaoxue"},
            {Check, IDC_OTHERS_WATERMARK, "xianshishuiyin"},
            {Check, IDC_OTHERS_WEB, "shengchengxianshishipin"},
            {Text, IDC_OTHERS_WIDTH, "kuan", "80"},
            {Text, IDC_OTHERS_HEIGHT, "gao", "60"},
            {Index, IDC_OTHERS_SIZE},
            {Color, IDC_OTHERS_BACK_COLOR}}},
        {IDD_SAVE_AS_PAGE, "", production, "Production_Saveas", {
            {Text, IDC_SAVE_AS_NAME, "shipinmingcheng", LoadText(IDS_UNTITLED)},
            {Text, IDC_SAVE_AS_FOLDER, "baocundao", Format("%c:\\", GetSystemDriveLetter())}}},
        {IDD_CUSTOM_VIDEO_CONFIG, "Customize video configuration"},
        {IDD_EMPTY_PAGE},

        {IDD_FLASH_VIDEO, "", production, "FlashOptions_Video", {
            {Number, IDC_FLASH_KEY_FRAMES, "guanjianzhengjiange", "5"},
            {Radio, IDC_FLASH_QUALITY_FIRST, "zhiliangyouxian"},
            {Radio, IDC_FLASH_BITRATE_FIRST, "bitelvyouxian"},
            {Text, IDC_FLASH_QUALITY, "zhiliang"},
            {Text, IDC_FLASH_BITRATE, "bitelv"},
            {Text, IDC_FLASH_FRAME_RATE, "zhenlv", "15"}}},
        {IDD_FLASH_AUDIO, "", production, "FlashOptions_Audio", {
            {Check, IDC_FLASH_WITH_AUDIO, "baokuoyinpin"},
            {Text, IDC_FLASH_AUDIO_BITRATE, "bitelv", "56"}}},
        {IDD_FLASH_CONTROLLER, "", production, "FlashOptions_Controller", {
            {Check, IDC_FLASH_CONTROLS, "shiyongbofangkongzhi"},
            {Check, IDC_FLASH_PAUSE, "qidonghouzantingbo"},
            {Check, IDC_FLASH_AUTO_HIDE, "zidongyincangkongzhi"},
            {Text, IDC_FLASH_THUMBNAIL_FILE, "qidonghoudesuoluetu"},
            {Check, IDC_FLASH_THUMBNAIL, "qidonghoudesuolue"},
            {Text, IDC_FLASH_LINK, "http", "http://"},
            {Index, IDC_FLASH_INTERFACE},
            {Index, IDC_FLASH_END_ACTION}}},
        {IDD_FLASH_DIMENSION, "", production, "FlashOptions_Dimension", {
            {Text, IDC_FLASH_FRAME_WIDTH, "kuan1"},
            {Text, IDC_FLASH_FRAME_HEIGHT, "gao1"},
            {Text, IDC_FLASH_VIDEO_WIDTH, "kuan2"},
            {Text, IDC_FLASH_VIDEO_HEIGHT, "gao2"}}},
        {IDD_FLASH_CAPTION, "", production, "FlashOptions_Caption", {
            {Check, IDC_FLASH_SHOW_CAPTION, "xianshizimu"},
            {Index, IDC_FLASH_CAPTION_TYPE, "zimuleixing"}}},
        {IDD_FLASH_SURVEY, "", production, "FlashOptions_Survey", {
            {Text, IDC_FLASH_TRANSPARENCY, "toumingdu"}}},
        {IDD_FLASH_MARKERS},

        {IDD_AVI_SETTINGS, "AVI Encoding Settings", production, "EncodeOptions_Avi", {
            {Check, IDC_AVI_ENCODE_AUDIO, "yinpinbianma"},
            {Text, IDC_AVI_DETAILS, "xiangxinxi"},
            {Text, IDC_AVI_COMPRESSOR},
            {Text, IDC_AVI_FORMAT},
            {Text, IDC_AVI_PROPERTIES}}},
        {IDD_GIF_OPTIONS, "GIF Encoding Format", production, "EncodeOptions_Gif", {
            {Text, IDC_GIF_PLAY_TIMES, "bofangcishu"},
            {Check, IDC_GIF_SYSTEM_COLORS, "baokuoxitongyanse"},
            {Check, IDC_GIF_LESS_DITHER, "jianshaoyansedoudong"}}},
        {IDD_MOV_OPTIONS, "MOV Encoding Format", production, "EncodeOptions_Mov", {
            {Text, IDC_MOV_FORMAT, "dangqiangeshi"}}},
        {IDD_WMV_OPTIONS, "WMV Encoding Format", production, "EncodeOptions_Wmv", {
            {Text, IDC_WMV_QUALITY, "tuxiangzhiliang"}}},
        {IDD_RM_OPTIONS, "RM Encoding Format", production, "EnodeOptions_Rm", {
            {Check, IDC_RM_TWO_PASS, "shiyongercibianma"}}},
        {IDD_M4V_OPTIONS, "M4V Encoding Format"},
        {IDD_MP3_OPTIONS, "MP3 Encoding Format"},
        {IDD_MP4_OPTIONS, "MP4 Encoding Settings"},

        {IDD_WATERMARK, LoadText(IDS_TITLE_WATERMARK), production, "WaterMarkConfig", {
            {Text, IDC_WATER_FILE, "tupianwenjian"},
            {Check, IDC_WATER_EMBOSS, "shiyongfudiaoxiaoguo"},
            {Check, IDC_WATER_USE_COLOR, "shiyongtoumingse"},
            {Check, IDC_WATER_ZOOM, "suofangtupian"},
            {Check, IDC_WATER_ASPECT, "baochigaokuanbi"},
            {Check, IDC_WATER_SMOOTH, "shiyongpinghuasuofang"},
            {Text, IDC_WATER_DEPTH, "IDC_ED"},
            {Text, IDC_WATER_TRANSPARENCY, "shendu"}}},
        {IDD_WEB_PLAYBACK, "Web Page Playback Settings", global, "ShowInWebConfig", {
            {Check, IDC_WEB_PAGE_CONTROLS, "xianshibofangkongzhi"},
            {Check, IDC_WEB_PAGE_PLAY, "wangyexianshihoubo"},
            {Text, IDC_WEB_PAGE_TITLE, "biaoti"}}},
        {IDD_SCORM, "SCORM Configuration", global, "ScormConfi", {
            {Text, IDC_SCORM_TITLE, "biaoti"},
            {Text, IDC_SCORM_DESCRIPTION, "miaoshu"},
            {Text, IDC_SCORM_SUBJECT, "zhuti"},
            {Text, IDC_SCORM_DURATION, "keshishichang"},
            {Radio, IDC_SCORM_PACKED, "shengchengyasuowenjian"},
            {Radio, IDC_SCORM_UNPACKED, "shengchengjieyawenjian"}}},
        {IDD_OUTPUT_VIDEO_SIZE, LoadText(IDS_TITLE_OUTPUT_SIZE), "", "", {
            {Check, IDC_OUTPUT_SIZE_ASPECT},
            {Number, IDC_OUTPUT_SIZE_WIDTH},
            {Number, IDC_OUTPUT_SIZE_HEIGHT}}},
        {IDD_SOUND_RECORDING, "Sound recording settings", global, "SoundSettings", {
            {Text, IDC_SOUNDREC_VOLUME, "100"}}},
        {IDD_USER_INFO, LoadText(IDS_TITLE_COPYRIGHT), global, "UserInfoEdit", {
            {Check, IDC_USER_SHOW_TEXT, "xianshiwenzi"},
            {Text, IDC_USER_TEXT_X, "Xzuobiao1", "0"},
            {Text, IDC_USER_TEXT_Y, "Yzuobiao1", "0"},
            {Text, IDC_USER_TEXT_WIDTH, "shuipingjuli", "10"},
            {Text, IDC_USER_TEXT_HEIGHT, "chuizhijuli", "10"},
            {Text, IDC_USER_TEXT, "xianshineirong"},
            {Text, 0, "ZiTi"},
            {Number, 0, "ZiTiyanse"},
            {Color, IDC_USER_BACK_COLOR, "beijingse"},
            {Check, IDC_USER_SHOW_IMAGE, "xianshituxing"},
            {Text, IDC_USER_IMAGE_X, "Xzuobiao2", "0"},
            {Text, IDC_USER_IMAGE_Y, "Yzuobiao2", "0"},
            {Text, IDC_USER_INTERVAL, "suijibianhuashijian", "1"},
            {Number, IDC_USER_TRANSPARENCY, "toumingdu", "0", 100},
            {Color, IDC_USER_KEY_COLOR, "toumingse"},
            {Text, IDC_USER_IMAGE_FILE, "tuxingwenjian"}}},
    };
    // clang-format on
    return *std::ranges::find(forms, templateId, &Form::templateId);
}
