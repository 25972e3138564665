// The ids of the two dialogs for developers.
#pragma once

#define IDD_COLOR_TEST 401
#define IDC_TEST_COLOR_1 1294
#define IDC_TEST_SAMPLE_1 7181
#define IDC_TEST_COLOR_2 1296
#define IDC_TEST_SAMPLE_2 7182
#define IDC_TEST_COLORS 1295

#define IDD_LAB 402
#define IDC_LAB_TEXT 1089
#define IDC_LAB_MIX 1084
#define IDC_LAB_PLAY 1092
#define IDC_LAB_PLAY_2 1131
#define IDC_LAB_HEADER 1122
#define IDC_LAB_AREA 7183
