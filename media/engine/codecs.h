// Codecs by their names, and what they can take.
#pragma once

#include "media/engine/ffmpeg.h"

// An encoder or decoder, by its own name or by that of its format. Ends the job when there is none of this
// type.
const AVCodec* FindCodecByName(const CString& name, AVMediaType type, bool encoder);

// Subtitles are texts or pictures, and neither becomes the other.
bool HasSameSubtitles(AVCodecID first, AVCodecID second);

// What describes a whole stream beside its codec, such as the rotation of a phone's video.
void CopySideData(const AVStream& from, AVStream& to, AVPacketSideDataType type);

// A number, or four characters.
uint32_t ParseCodecTag(const CString& text);

// The matrix that players take for a film that names none.
AVColorSpace UsualMatrix(int width, int height);
