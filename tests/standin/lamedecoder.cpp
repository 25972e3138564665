// Replaces an external decoder library. It converts every byte to a sample in both channels.
#include <cstdint>

#define EXPORT extern "C" __declspec(dllexport)

EXPORT int lame_decode_init()
{
    return 1;
}

EXPORT int lame_decode(const uint8_t* mp3, int length, int16_t* left, int16_t* right)
{
    for (int i = 0; i < length; ++i) {
        left[i] = mp3[i];
        right[i] = int16_t(-mp3[i]);
    }
    return length;
}

EXPORT void lame_decode_exit() {}
