#include "formats/swfheader.h"

#include <zlib.h>

#include "recfile/stored/bytesource.h"

// The size of the rectangle, the frame rate and the frame count.
constexpr size_t MaxBodyBytes = 17 + 2 + 2;

static CString UnpackBeginning(std::string_view packed)
{
    CString body(MaxBodyBytes, '\0');
    uLongf size = uLongf(body.size());
    // This returns an error because the buffer is too small, but the buffer is filled.
    uncompress(reinterpret_cast<Bytef*>(body.data()), &size, reinterpret_cast<const Bytef*>(packed.data()),
               uLong(packed.size()));
    return body.substr(0, size);
}

static int SignedField(std::string_view bytes, int firstBit, int count)
{
    int64_t value = 0;
    for (int bit = firstBit; bit < firstBit + count; ++bit)
        value = value * 2 + (bytes[bit / 8] >> (7 - bit % 8) & 1);
    return int(count > 0 && value >> (count - 1) ? value - (int64_t(1) << count) : value);
}

SwfHeader ParseSwfHeader(std::string_view bytes)
{
    const bool isPacked = bytes.starts_with("CWS");
    if (bytes.size() < 9 || !(isPacked || bytes.starts_with("FWS"))) return {};
    const CString body = isPacked ? UnpackBeginning(bytes.substr(8)) : CString(bytes.substr(8, MaxBodyBytes));
    const int bits = uint8_t(body[0]) >> 3;
    const MemorySource file(bytes), rest(body);
    ByteReader reader(rest, (5 + 4 * bits + 7) / 8);
    const int rate = reader.Get<uint16_t>(), frameCount = reader.Get<uint16_t>();
    if (reader.Failed()) return {};
    const auto side = [&](int field) {
        return (SignedField(body, 5 + (field + 1) * bits, bits) - SignedField(body, 5 + field * bits, bits)) /
               20;
    };
    return {CString(bytes.substr(0, 3)),
            uint8_t(bytes[3]),
            ByteReader(file, 4).Get<uint32_t>(),
            side(0),
            side(2),
            rate / 256.0,
            frameCount};
}
