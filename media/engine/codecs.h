// Finds codecs by their names, and compares what they accept.
#pragma once

#include "media/engine/ffmpeg.h"

// Finds an encoder or decoder by its own name or by that of its format. Ends the job if there is none of this
// type.
const AVCodec* FindCodecByName(const CString& name, AVMediaType type, bool encoder);

// Lets the decoder use all processors. Usually each thread decodes a picture of its own, but for a huge film,
// that would take gigabytes.
void SetThreads(AVCodecContext& decoder);

// Subtitles are either texts or pictures. Neither kind can be converted to the other.
bool HasSameSubtitles(AVCodecID first, AVCodecID second);

// Copies data that describes a whole stream, such as the rotation of a phone's video.
void CopySideData(const AVStream& from, AVStream& to, AVPacketSideDataType type);

// Reads a number or four characters.
uint32_t ParseCodecTag(const CString& text);

// Returns the tag, which may be 0, or one that more players know if it is the libraries' own.
uint32_t WellKnownTag(uint32_t tag, const AVOutputFormat& format, AVCodecID codec);

// Returns the colour matrix that players assume if a film doesn't name one.
AVColorSpace UsualMatrix(int width, int height);
// Returns false for HDR films, and for others with the wide colours of BT.2020.
bool HasScreenColors(AVColorTransferCharacteristic light, AVColorPrimaries colors);
