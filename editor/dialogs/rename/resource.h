/*
 * Numbers the rename dialog's template and its two name fields.
 */
#pragma once

#define IDD_RENAME 262
#define IDC_OLD_NAME 1184
#define IDC_NEW_NAME 1185
