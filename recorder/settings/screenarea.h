// The areas of the screen that can be recorded.
#pragma once

#include "framework/geometry.h"
#include "framework/text.h"

// For so many milliseconds, Windows lets a window fade in that was minimised, for example. What lies behind
// it can be seen through it.
constexpr DWORD TimeToFadeIn = 300;

CRect PrimaryScreenRect();
// Returns its size, and that it is the main display if there are several.
CString DescribePrimaryScreen();
// Returns whether most of the window lies on a display that isn't the main one.
bool IsOnOtherDisplay(HWND window);
// Returns the names of the monitors that show something of this part of the screen, or of all others.
CStringArray ListMonitors(const CRect& part, bool showsIt);
// Excludes the invisible border that Windows adds for resizing.
CRect VisibleWindowRect(HWND window);
CString SizeText(const CRect& rect); // "800 × 600"
// Returns false for windows that are hidden, minimised or on another virtual desktop. Others may cover it.
bool IsShown(HWND window);
// Returns whether the user works with the window. Others are tools such as the taskbar and tooltips.
bool IsWorkWindow(HWND window);
CString TitleOf(HWND window); // also if its program doesn't respond
// Also returns true for a dialog that another process shows for a window.
bool AreOfOneProgram(HWND one, HWND other);

// A main window, or the part of it that an inner window covers. Only the main window is kept, because
// programs destroy and hide their inner windows at any time: Explorer when the folder changes, browsers when
// the tab does.
class WindowPart
{
public:
    WindowPart() = default;
    explicit WindowPart(HWND chosen);

    bool Exists() const { return IsWindow(window); }
    // Returns whether its program keeps it out of all screen captures, as some do for messages and passwords.
    bool IsProtected() const;
    // Returns false while it is not shown or protected. Then a picture of its place shows something else.
    bool IsOnScreen() const;
    // Returns whether windows of other programs cover a noticeable part of it.
    bool IsCovered() const;
    // Returns its present place on the screen, or an empty rectangle if it no longer exists.
    CRect Area() const;
    HWND MainWindow() const { return window; }
    // Returns the size and the title of the main window, or an empty text if it no longer exists.
    CString Describe() const;

private:
    HWND window = nullptr;
    RECT margins{}; // from the edges of the main window
    int dpi = 96;   // of its monitor at that time
};
// Hides one of our windows from all screen captures, or shows it again. Returns false if Windows can't.
bool ExcludeFromCapture(HWND window, bool exclude = true);
