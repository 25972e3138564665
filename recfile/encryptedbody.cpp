/*
 * Decrypts a recording in pieces of 64 KB and keeps the latest one, so that small reads in
 * sequence don't decrypt it again. Read copies from that piece and calls Load whenever the
 * position lies outside it.
 */
#include "recfile/encryptedbody.h"

#include "recfile/data/datacipher.h"

CString EncryptedBody::KeyFor(const RecordingHeader& stored, const CString& password)
{
    if (stored.formatMark != Mark || password.empty()) return password;
    return DataCipher::KeyOfPassword(password, {stored.soundPart, size_t(SaltBytes)}).value_or("");
}

bool EncryptedBody::Read(const ByteSource& file, int64_t base, int64_t end, int64_t position, char* buffer,
                         size_t count)
{
    for (; count && position < begin; --count, ++position) *buffer++ = 0; // the salt
    // The piece and its position are shared by all threads, so the lock is held until the copying
    // ends.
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
    // Pieces are counted from `begin`: offset 70000 lies in the piece that starts at 65536.
    pieceBegin = wanted - (wanted - begin) % pieceBytes;
    const int64_t count = std::min(pieceBytes, end - base - pieceBegin);
    piece.clear();
    // The read starts 16 bytes early, because deciphering a piece also takes the stored block
    // before it.
    CString stored(size_t(std::max<int64_t>(count, 0) + blockBytes), '\0');
    if (count <= 0 || !file.Read(base + pieceBegin - blockBytes, stored.data(), std::ssize(stored)))
        return false;
    const std::string_view bytes = stored;
    piece = DataCipher::DecipherPart(key, bytes.substr(blockBytes), bytes.substr(0, blockBytes)).value_or("");
    return !piece.empty();
}
