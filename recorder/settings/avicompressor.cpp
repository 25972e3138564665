/*
 * Passes a compressor choice through the Video for Windows dialog, and copies it back only if the
 * user confirms.
 */
#include "recorder/settings/avicompressor.h"

#include <vfw.h>

bool ChooseAviCompressor(HWND owner, AviCompressorChoice& choice)
{
    COMPVARS values{.cbSize = sizeof values};
    if (choice.handler) {
        values.dwFlags = ICMF_COMPVARS_VALID;
        values.fccType = ICTYPE_VIDEO;
        values.fccHandler = choice.handler;
        values.lQ = choice.quality;
        values.lKey = choice.keyFrameEvery;
        values.lDataRate = choice.kilobytesPerSecond;
    }
    const bool isChosen = ICCompressorChoose(owner, ICMF_CHOOSE_KEYFRAME | ICMF_CHOOSE_DATARATE, nullptr,
                                             nullptr, &values, nullptr);
    if (isChosen) choice = {values.fccHandler, int(values.lQ), int(values.lKey), int(values.lDataRate)};
    // Needed after a cancel as well. It comes last because the choice is read from the same
    // structure.
    ICCompressorFree(&values);
    return isChosen;
}
