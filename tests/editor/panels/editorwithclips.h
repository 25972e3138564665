// The editor with its libraries and two clips of ten seconds on the first track. The quarters of the first
// picture are red, green, blue and white, and the second one is yellow.
#pragma once

#include <gtest/gtest.h>

#include "editor/effects/pixels/pixelimage.h"
#include "editor/preview/previewcanvas.h"
#include "editor/project/files/sourcemark.h"
#include "editor/render/frames/stillframes.h"
#include "tests/editor/openeditor.h"
#include "tests/editor/project/samplecontent.h"
#include "tests/support/colorpictures.h"
#include "tests/support/input.h"
#include "tests/support/picture.h"

class EditorWithClips : public testing::Test, public OpenEditor
{
protected:
    EditorWithClips()
    {
        libraries.Load(Places().programFolder);
        Project().New(folder.path + "\\Film\\Film.umproj");
        const CString quarters = folder.path + "\\quarters.bmp", yellow = folder.path + "\\yellow.bmp";
        EXPECT_TRUE(WriteQuarters(quarters, {Colors::Red, Colors::Green, Colors::Blue, Colors::White}) &&
                    WritePlain(yellow, Colors::Yellow));
        Project().Change([&](ProjectContent& content) {
            content.sequence.videoFormat = {.width = 320, .height = 180, .frameRate = 25};
            std::vector<TimelineItem>& clips = content.sequence.tracks[0].items;
            clips = {Clip(ItemKind::Picture, 0, 10000, quarters),
                     Clip(ItemKind::Picture, 10000, 10000, yellow)};
            for (TimelineItem& clip : clips) clip.sourceMark = ReadSourceMark(clip.sourcePath);
        });
        SetForegroundWindow(Window());
    }

    const Track& FirstTrack() { return Project().GetCurrentSequence().tracks[0]; }

    // Returns the colour that the project shows at the play position. The place is in percent.
    uint32_t ColorAt(int x, int y)
    {
        SourceFaults faults;
        LayerReader reader(faults);
        const StillRequest request{
            std::make_shared<ProjectContent>(Project().Content()), Project().PlayPosition(), {100, 100}};
        return MakeStillFrame(request, libraries, reader)->At(x, y) & 0xFFFFFF;
    }

    ProjectContent Reopened()
    {
        EXPECT_TRUE(Project().FinishSaving());
        TimelineProject other;
        EXPECT_TRUE(other.Open(Project().Files().Path()).opened);
        return other.Content();
    }

    // Returns the first visible window of this class, at any depth.
    template<class Wanted>
    static Wanted* Find(HWND parent)
    {
        for (HWND child = GetTopWindow(parent); child; child = GetWindow(child, GW_HWNDNEXT)) {
            if (!IsWindowVisible(child)) continue;
            if (auto* found = dynamic_cast<Wanted*>(CWnd::FromHandle(child))) return found;
            if (auto* inner = Find<Wanted>(child)) return inner;
        }
        return nullptr;
    }

    // Returns which part of the preview is hidden by a dialog. The user wants to see there what the dialog
    // changes.
    double HiddenPartOfPreview(const CWnd& dialog)
    {
        const CRect preview = Find<PreviewCanvas>(Window())->WindowRect(),
                    hidden = preview.Common(dialog.WindowRect());
        return double(hidden.Width()) * hidden.Height() / (preview.Width() * preview.Height());
    }

    // Moves the slider to one of its ends with a key.
    static void SlideTo(HWND slider, WORD key)
    {
        SetFocus(slider);
        PressKey(key);
    }
    // Doesn't move it.
    static void ClickThumb(HWND slider)
    {
        CRect thumb;
        SendMessageW(slider, TBM_GETTHUMBRECT, 0, LPARAM(&thumb));
        Click(slider, thumb.Center());
    }
};

constexpr int FirstRow = 20000; // the id of the first row in a PropertyListPage

inline CPoint PercentPoint(const CRect& rect, int x, int y)
{
    return rect.TopLeft() + CPoint(rect.Width() * x / 100, rect.Height() * y / 100);
}
