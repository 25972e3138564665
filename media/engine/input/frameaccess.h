// Reads the pictures of a media file one by one, from any time on.
#pragma once

#include "media/engine/input/frameturner.h"
#include "media/engine/input/mediainput.h"

class FrameAccess
{
public:
    int OpenInput(const CString& path);
    void CloseInput();
    const MediaInput& Input() const { return input; }

    // The picture that is shown at this time is the next one to be read. Microseconds from the file's start;
    // a time before the first picture means the first, one after the last the last.
    int SeekDecode(int64_t time);
    // The stream's next picture, upright, which stays valid until the next call. AVERROR_EOF after the last
    // one.
    int ReadDecodedFrame(int stream, const AVFrame*& frame);
    // Gives the memory of pictures and decoder back until the next call, which goes on where this one stands.
    void Rest();

private:
    struct Picture
    {
        FramePtr frame;
        int64_t time = AV_NOPTS_VALUE; // microseconds from the file's start
        bool IsThere() const { return time != AV_NOPTS_VALUE; }
        void Clear();
    };

    int ChooseStream(int index);
    int64_t TimeOf(const AVFrame& frame) const;
    int PeekNext();
    void TakeNext();
    bool IsNearAhead(int64_t time) const;
    int StartBefore(int64_t time);
    int64_t StreamTime(int64_t time) const;

    MediaInput input;
    FrameTurner turner;
    Picture current;           // read last
    Picture next;              // decoded already, to know how long the current one is shown
    bool currentIsDue = false; // a seek found it: it is the next one to be read
    int64_t lastTime = AV_NOPTS_VALUE;
};
