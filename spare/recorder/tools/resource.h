#pragma once

#define IDD_WEB_PAGE 234
#define IDC_WEB_PAGE 2020
