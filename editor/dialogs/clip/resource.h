#pragma once

#define IDD_IMAGE_PROPERTIES 395
#define IDC_IMAGE_TABS 7710
#define IDC_MOTION_GRID 7711

#define IDD_ITEM_POPUP_PAGE 393
#define IDC_MASK_GRID 7712

#define IDD_COLOR_PALETTE_PAGE 394
#define IDC_PIP_SIDE_TAB 7713 // and the three following ids
