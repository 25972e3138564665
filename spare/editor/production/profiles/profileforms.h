// The fields and keys of the older wizard's pages and dialogs, and the dialogs that need nothing more. They
// start with their initial values. Only LoadSettings and SaveSettings access the settings files.
#pragma once

#include "spare/editor/dialogs/formdialog.h"
#include "spare/editor/production/profiles/resource.h"

Form ProfileForm(int templateId);

template<int templateId>
using ProfileFormOf = FormOf<ProfileForm, templateId>;

using EmptyPage = ProfileFormOf<IDD_EMPTY_PAGE>;
using CustomVideoConfigDialog = ProfileFormOf<IDD_CUSTOM_VIDEO_CONFIG>;
using GifOptionsDialog = ProfileFormOf<IDD_GIF_OPTIONS>;
using M4vOptionsDialog = ProfileFormOf<IDD_M4V_OPTIONS>;
using MovOptionsDialog = ProfileFormOf<IDD_MOV_OPTIONS>;
using Mp3OptionsDialog = ProfileFormOf<IDD_MP3_OPTIONS>;
using Mp4OptionsDialog = ProfileFormOf<IDD_MP4_OPTIONS>;
using RmOptionsDialog = ProfileFormOf<IDD_RM_OPTIONS>;
using WmvOptionsDialog = ProfileFormOf<IDD_WMV_OPTIONS>;
using WatermarkDialog = ProfileFormOf<IDD_WATERMARK>;
using WebPlaybackDialog = ProfileFormOf<IDD_WEB_PLAYBACK>;
using ScormDialog = ProfileFormOf<IDD_SCORM>;
using OutputVideoSizeDialog = ProfileFormOf<IDD_OUTPUT_VIDEO_SIZE>;
using SoundRecordingSettingsDialog = ProfileFormOf<IDD_SOUND_RECORDING>;

using FlashVideoTab = ProfileFormOf<IDD_FLASH_VIDEO>;
using FlashAudioTab = ProfileFormOf<IDD_FLASH_AUDIO>;
using FlashControllerTab = ProfileFormOf<IDD_FLASH_CONTROLLER>;
using FlashDimensionTab = ProfileFormOf<IDD_FLASH_DIMENSION>;
using FlashCaptionTab = ProfileFormOf<IDD_FLASH_CAPTION>;
using FlashSurveyTab = ProfileFormOf<IDD_FLASH_SURVEY>;
using FlashMarkersTab = ProfileFormOf<IDD_FLASH_MARKERS>;
