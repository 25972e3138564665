// The ids of the project's messages.
#pragma once

#define IDS_CHANGE_NOT_SAVED 629
#define IDS_PROJECT_NOT_OPENED 630
#define IDS_COMPANIONS_NOT_READ 631
#define IDS_SOURCES_MISSING 632
#define IDS_CHANGED_ELSEWHERE 634
