// The editor for tests of productions, which must not open Explorer or turn off the computer.
#pragma once

#include <gtest/gtest.h>

#include "common/files/explorer.h"
#include "common/files/paths.h"
#include "common/system/system.h"
#include "editor/production/resource.h"
#include "editor/project/mediaimport.h"
#include "tests/editor/additems.h"
#include "tests/editor/openeditor.h"
#include "tests/support/picture.h"

class ProducingEditor : public OpenEditor
{
public:
    explicit ProducingEditor(const CString& settings = "[AferCreation]\r\nAction=2") : OpenEditor(settings)
    {
        shutdowns = 0;
        StartExplorer = [this](const char*, const CString& path) {
            explored.push_back(path);
            return true;
        };
        ShutdownCall = [](wchar_t*, wchar_t*, DWORD, DWORD, DWORD) -> DWORD {
            ++shutdowns;
            return 0;
        };
    }
    ~ProducingEditor() override
    {
        StartExplorer = realExplorer;
        ShutdownCall = realShutdown;
    }

    CString PathOf(const CString& name) const { return folder.path + "\\" + name; }
    CString OutputOf(const CString& name) const { return Places().OutputFolder() + "\\" + name; }
    // Writes a test clip or recording and adds it to the end of the first track.
    void Add(const auto& clip, const CString& path)
    {
        ASSERT_TRUE(clip.Write(path));
        ASSERT_GE(AddItemsAt(Project(), 0, Project().GetDuration(), BuildItemsFromMedia(path)), 0);
    }

    CStringArray explored;
    static inline int shutdowns = 0;

private:
    const decltype(StartExplorer) realExplorer = StartExplorer;
    const decltype(ShutdownCall) realShutdown = ShutdownCall;
};

// Returns the visible control with this id on any page, or null if there is none.
inline HWND Shown(HWND parent, int id)
{
    for (HWND child = GetTopWindow(parent); child; child = GetWindow(child, GW_HWNDNEXT)) {
        if (!IsWindowVisible(child)) continue;
        if (GetDlgCtrlID(child) == id) return child;
        if (const HWND inner = Shown(child, id)) return inner;
    }
    return nullptr;
}

// Takes a picture of the dialog, and checks the layout of the dialog and of the page that contains the
// control.
inline void LookAt(HWND dialog, int id, const char* picture)
{
    TakePicture(dialog, picture);
    ASSERT_TRUE(Shown(dialog, id));
    for (HWND page = Shown(dialog, id); page != dialog;) EXPECT_EQ(LayoutFaults(page = GetParent(page)), "");
}

inline bool Says(const CString& message, const CString& part)
{
    return message.find(part) != CString::npos;
}
