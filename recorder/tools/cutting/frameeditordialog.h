// Cuts a range out of a recording or film into a new file. The user selects frames on a bar or with the arrow
// keys, and marks the start and the end of the range.
#pragma once

#include "common/system/latestjob.h"
#include "framework/thread.h"
#include "framework/typednumber.h"
#include "recorder/tools/cutting/cutsource.h"
#include "recorder/tools/framestepplayer.h"
#include "recorder/tools/tool.h"
#include "recorder/tools/resource.h"
#include "skin/controls/skinslider.h"
#include "skin/skindialog.h"

class FrameEditorDialog : public SkinDialog
{
public:
    FrameEditorDialog(HWND parent, const CString& sourcePath, std::shared_ptr<CutSource> source);

    CString outputPath; // the last file that was created

private:
    bool OnInitDialog() override;
    bool PreTranslateMessage(MSG& message) override;
    void OnOK() override {}
    void OnPaint(const CDC& dc) override;
    void PaintBar(const CDC& dc) const;
    int XOf(int frame) const;

    void OnLButtonDown(UINT keys, CPoint point);
    void OnMouseMove(UINT keys, CPoint point);
    void OnLButtonUp() { ReleaseCapture(); }
    void GoTo(int frame);
    void ShowFrame(int frame);
    void MarkFirst();
    void MarkLast();
    void ShowPosition();
    void OnTruncate();

    // The controls of these functions are hidden in the template.
    void GoToPrevious() { GoTo(current - 1); }
    void GoToNext() { GoTo(current + 1); }
    void Locate() { GoTo(std::atoi(PlainNumber(ItemText(IDC_CURRENT_FRAME)).c_str())); }
    void TakeSliderPosition() { GoTo(slider.Position()); }
    void Play();
    void PauseOrContinue();
    void Stop();
    void ShowPlaying(bool isPlaying);
    void Follow();
    void OpenSource();
    void SaveFrame();

    CString sourcePath;
    std::shared_ptr<CutSource> source;
    // Positions between frames. The highest one comes after the last frame. A lastMark of 0 isn't set.
    int current = 0, firstMark = 0, lastMark = 0;
    std::shared_ptr<Gdiplus::Bitmap> preview;
    BackgroundPtr<LatestJob> previewReader = MakeBackground<LatestJob>();
    FrameStepPlayer player;
    SkinSlider slider;
};

CString TruncateSelected(const ToolCall& call);
// Asks for a file.
CString TruncateAny(const ToolCall& call);
// Both use the selected file if it has the right type, and otherwise ask for one.
CString TruncateAvi(const ToolCall& call);
CString TruncateWmv(const ToolCall& call);
