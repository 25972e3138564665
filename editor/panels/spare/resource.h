// The templates and controls of pages that no command opens.
#pragma once

#define IDD_TITLE_CLIPS 146
#define IDC_TITLES_NEW 6343
#define IDC_TITLES_EDIT 1234
#define IDC_TITLES_DELETE 6344
#define IDC_TITLES_PREVIEW 1242
#define IDC_TITLES_LIST 6346
#define IDC_TITLES_DUB 6345
#define IDC_TITLES_NEW_FRAME 6347
#define IDC_TITLES_IMPORT_FRAME 6348
#define IDC_TITLES_DELETE_FRAME 6349

#define IDD_CLIP_LIST 7950
#define IDC_CLIP_LIST 6312
