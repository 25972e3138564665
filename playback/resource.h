// The ids are the same in every program that includes playback.rc.
#pragma once

#define IDD_RECORDING_PASSWORD 20093
#define IDC_RECORDING_PASSWORD 20205
