#pragma once

#define IDD_PLAYER_BAR 240
#define IDC_PLAYER_BUTTON 7600 // and the following ids, in the order of PlayerControlBar::Button
#define IDC_PLAYER_POSITION 7606

#define IDD_PROJECT_PLAYER 254
#define IDD_PREVIEW_CANVAS 449

#define IDS_NOTHING_TO_PREVIEW 7610
