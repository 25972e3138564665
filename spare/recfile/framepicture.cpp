#include "spare/recfile/framepicture.h"

#include "framework/dc.h"
#include "framework/wnd.h"
#include "recfile/recordingreader.h"
#include "spare/common/bitmaps.h"

bool SaveRecordingFrameBmp(const CString& path, int frame, const CString& bmpFile)
{
    RecordingReader reader;
    if (!reader.Open(path) || !reader.Seek(frame, true)) return false;
    CMemoryDC picture(CClientDC(nullptr), reader.overlays->frameSize);
    return reader.DrawFrame(picture, CRect({}, picture.Size())) &&
           SaveBitmapToBmpFile(picture.TakeBitmap(), bmpFile, 24);
}
