// The templates and controls of the task pane's and the start's older windows.
#pragma once

#define IDD_TASK_PANE_GRID 413
#define IDC_TASK_PANE_GRID 392

#define IDD_LANGUAGE_SELECT 485
#define IDC_LANGUAGE_LIST 1083

#define IDD_LEGACY_WELCOME 162
#define IDC_LEGACY_CLOSE 6391
#define IDC_LEGACY_RECORD 6392
#define IDC_LEGACY_DUB 6393
#define IDC_LEGACY_RECORD_SLIDES 6394
#define IDC_LEGACY_IMPORT 6395
#define IDC_LEGACY_SHOW 1008
