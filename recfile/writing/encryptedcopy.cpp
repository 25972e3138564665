/*
 * Copies a recording into another file in encrypted form. A new salt goes into the header first,
 * because the key is made from this header and the password. The encrypted head then replaces the
 * first bytes, and the rest follows in pieces.
 */
#include "recfile/writing/encryptedcopy.h"

#include "recfile/data/datacipher.h"

bool AppendEncrypted(PartFile& target, const ByteSource& recording, RecordingHead head,
                     const CString& password)
{
    constexpr int64_t begin = EncryptedBody::Begin + EncryptedBody::SaltBytes;
    const auto salt = DataCipher::NewSalt(size_t(EncryptedBody::SaltBytes));
    if (!salt) return false;
    head.lead = 2;
    head.header.formatMark = EncryptedBody::Mark;
    salt->copy(head.header.soundPart, salt->size());
    const CString key = EncryptedBody::KeyFor(head.header, password);
    const auto stored = key.empty() ? std::nullopt : StoreHead(head, key);
    if (!stored) return false;
    CString before = stored->substr(0, size_t(begin));
    target.Append(before);
    return recording.ReadPieces(begin, recording.Size() - begin, [&](std::string_view piece) {
        // Each piece needs the encrypted bytes before it, so the pieces depend on their order.
        const auto bytes = DataCipher::EncipherPart(key, piece, before);
        if (bytes) before = *bytes;
        return bytes && target.Append(*bytes);
    });
}
