// Ids that are used by several pages or by the main window.
#pragma once

#define IDC_PAGE_MENU 7120 // the menu buttons of a page: this id and the three following ones
#define IDC_RECORD_LIST 1028

#define ID_IMPORT_MEDIA 32781
#define ID_ADD_TO_TIMELINE 33020
#define ID_PREVIEW 33021
#define ID_PROPERTIES 33024

// The clip box
#define IDD_CLIPBOX 131
#define IDC_CLIP_GRID 6312
#define IDR_CLIP_MENU 226
#define ID_RECORD_AUDIO 33129
#define ID_RECORD_SCREEN 33130
#define ID_RECORD_WEBCAM 33131
#define ID_REMOVE_FROM_CLIPBOX 32815
#define ID_ADD_TO_LIBRARY 33023
