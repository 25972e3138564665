// Shows a camera's picture as large as possible on black, or a line of text instead.
#pragma once

#include "audio/camera/webcamcapture.h"
#include "framework/wnd.h"

class CameraView : public CWnd
{
public:
    static constexpr UINT Period = 40; // milliseconds between two pictures

    CameraView();

    void ShowPicture(SharedCameraPicture newPicture, const CString& newHint = {});

private:
    void Paint();
    LRESULT EraseNothing(WPARAM, LPARAM) { return TRUE; }

    SharedCameraPicture picture;
    CString hint;
};
