// Shows a camera's picture as large as it fits, on black, or a line of text in its place.
#pragma once

#include "audio/camera/webcamcapture.h"
#include "framework/wnd.h"

class CameraView : public CWnd
{
public:
    static constexpr UINT Period = 40; // at which to give it the newest picture

    CameraView();

    void ShowPicture(SharedCameraPicture newPicture, const CString& newHint = {});

private:
    void Paint();
    LRESULT EraseNothing(WPARAM, LPARAM) { return TRUE; }

    SharedCameraPicture picture;
    CString hint;
};
