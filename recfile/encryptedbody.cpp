#include "recfile/encryptedbody.h"

#include "recfile/data/datacipher.h"

bool EncryptedBody::Read(const ByteSource& file, int64_t base, int64_t end, int64_t position, char* buffer,
                         size_t count)
{
    const std::lock_guard guard(mutex);
    while (count) {
        const bool isLoaded = position >= pieceBegin && position < pieceBegin + std::ssize(piece);
        if (!isLoaded && !Load(file, base, end, position)) return false;
        const size_t done = piece.copy(buffer, count, size_t(position - pieceBegin));
        position += int64_t(done);
        buffer += done;
        count -= done;
    }
    return true;
}

bool EncryptedBody::Load(const ByteSource& file, int64_t base, int64_t end, int64_t wanted)
{
    constexpr int64_t pieceBytes = 64 << 10, blockBytes = 16;
    pieceBegin = wanted - (wanted - Begin) % pieceBytes;
    const int64_t count = std::min(pieceBytes, end - base - pieceBegin);
    piece.clear();
    CString stored(size_t(std::max<int64_t>(count, 0) + blockBytes), '\0');
    if (count <= 0 || !file.Read(base + pieceBegin - blockBytes, stored.data(), std::ssize(stored)))
        return false;
    const std::string_view bytes = stored;
    piece = DataCipher::DecipherPart(password, bytes.substr(blockBytes), bytes.substr(0, blockBytes))
                .value_or("");
    return !piece.empty();
}
