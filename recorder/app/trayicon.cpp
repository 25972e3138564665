#include "recorder/app/trayicon.h"

#include <utility>

#include "framework/wide.h"
#include "recorder/resource.h"

void TrayIcon::Show(HWND window, UINT message)
{
    icon.hWnd = window;
    icon.uFlags = NIF_ICON | NIF_MESSAGE | NIF_TIP;
    icon.uCallbackMessage = message;
    icon.hIcon = LoadIconW(GetModuleHandleW(nullptr), MAKEINTRESOURCEW(IDI_PROGRAM));
    Shell_NotifyIconW(NIM_ADD, &icon);
    isShown = true;
}

void TrayIcon::Hide()
{
    if (std::exchange(isShown, false)) Shell_NotifyIconW(NIM_DELETE, &icon);
}

void TrayIcon::SetTip(const CString& text)
{
    const std::wstring tip = Wide(text).substr(0, std::size(icon.szTip) - 1);
    if (tip == icon.szTip) return;
    lstrcpynW(icon.szTip, tip.c_str(), int(std::size(icon.szTip)));
    if (isShown) Shell_NotifyIconW(NIM_MODIFY, &icon);
}

void TrayIcon::Tell(const CString& text)
{
    NOTIFYICONDATAW balloon = icon;
    balloon.uFlags = NIF_INFO;
    balloon.dwInfoFlags = NIIF_INFO | NIIF_NOSOUND; // the microphone would record the sound
    lstrcpynW(balloon.szInfoTitle, L"" PRODUCT_NAME, int(std::size(balloon.szInfoTitle)));
    lstrcpynW(balloon.szInfo, Wide(text).c_str(), int(std::size(balloon.szInfo)));
    if (isShown) Shell_NotifyIconW(NIM_MODIFY, &balloon);
    mayBeTelling = isShown && !text.empty();
}
