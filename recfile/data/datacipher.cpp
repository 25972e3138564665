/*
 * Encrypts and decrypts through the Windows CNG functions, derives keys from passwords and packs
 * data files behind a small header. RunCipher does the work on whole blocks, and RunOnPart builds
 * on it for pieces whose size must not change. Failures of Windows come back as an empty optional
 * through all layers. KeyOfPassword keeps its latest result in static variables under a lock.
 */
#include "recfile/data/datacipher.h"

#include <windows.h>
#include <bcrypt.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <mutex>

#include "framework/handles.h"

namespace {

// The key has 32 characters and the terminating zero, so it fills an AES-256 key without padding
// or truncation.
static_assert(sizeof DATA_FILE_KEY == 32 + 1);

struct PackedHeader
{
    char mark[DataCipher::MarkBytes] = {'V', 'D', 'F', '1'};
    uint32_t length = 0;
    uint8_t unused[8] = {};
};
// The structure is copied to and from files as raw bytes, so a change of its size would make
// stored files unreadable.
static_assert(sizeof(PackedHeader) == 16);

void CloseAlgorithm(BCRYPT_ALG_HANDLE algorithm)
{
    BCryptCloseAlgorithmProvider(algorithm, 0);
}

constexpr size_t BlockBytes = 16;

// BCryptEncrypt and BCryptDecrypt have the same signature, so one function serves both directions.
std::optional<CString> RunCipher(decltype(BCryptEncrypt) run, std::string_view keyText, std::string_view data,
                                 std::string_view before = {})
{
    CString bytes(data);
    // Rounds up to whole blocks and fills with zeros: 20 bytes become 32, while 16 stay 16.
    bytes.resize((bytes.size() + BlockBytes - 1) / BlockBytes * BlockBytes);
    if (bytes.empty()) return bytes;

    BCRYPT_ALG_HANDLE opened = nullptr;
    if (BCryptOpenAlgorithmProvider(&opened, BCRYPT_AES_ALGORITHM, nullptr, 0) < 0) return {};
    const Owner<BCRYPT_ALG_HANDLE, CloseAlgorithm> algorithm(opened);
    wchar_t mode[] = BCRYPT_CHAIN_MODE_CBC;
    if (BCryptSetProperty(algorithm, BCRYPT_CHAINING_MODE, PUCHAR(mode), sizeof mode, 0) < 0) return {};

    // The start block stays zero if nothing comes before the data. It has to be a writable copy,
    // because Windows changes it while it works.
    UCHAR secret[32] = {}, start[BlockBytes] = {};
    keyText.copy(reinterpret_cast<char*>(secret), sizeof secret);
    before.copy(reinterpret_cast<char*>(start), sizeof start);
    BCRYPT_KEY_HANDLE made = nullptr;
    if (BCryptGenerateSymmetricKey(algorithm, &made, nullptr, 0, secret, sizeof secret, 0) < 0) return {};
    // Declared after the algorithm, the key is destroyed before it.
    const Owner<BCRYPT_KEY_HANDLE, BCryptDestroyKey> key(made);

    CString result(bytes.size(), '\0');
    ULONG done = 0;
    const NTSTATUS status = run(key, PUCHAR(bytes.data()), ULONG(bytes.size()), nullptr, start, sizeof start,
                                PUCHAR(result.data()), ULONG(result.size()), &done, 0);
    // No padding is requested from Windows, so the output must be exactly as long as the input.
    if (status < 0 || done != result.size()) return {};
    return result;
}

std::string_view LastBlock(std::string_view bytes)
{
    return bytes.substr(bytes.size() - std::min(bytes.size(), BlockBytes));
}

std::optional<CString> RunOnPart(decltype(BCryptEncrypt) run, std::string_view keyText, std::string_view data,
                                 std::string_view before)
{
    // Of 40 bytes, 32 are converted as blocks here, and the last 8 are combined with a mask below.
    const std::string_view whole = data.substr(0, data.size() / BlockBytes * BlockBytes);
    std::optional<CString> result = RunCipher(run, keyText, whole, LastBlock(before));
    if (!result || whole.size() == data.size()) return result;
    // The incomplete block at the end is combined with the encrypted form of the block before it.
    const std::string_view encrypted = run == BCryptEncrypt ? *result : whole;
    // Both directions need the same mask, so it is made by encrypting even when the data is
    // decrypted. Combining with it twice gives the original bytes. If the part has no whole block,
    // the data before it supplies the start.
    const auto mask = RunCipher(BCryptEncrypt, keyText, CString(BlockBytes, '\0'),
                                LastBlock(encrypted.empty() ? before : encrypted));
    if (!mask) return {};
    for (size_t i = whole.size(); i < data.size(); ++i) *result += char(data[i] ^ (*mask)[i - whole.size()]);
    return result;
}

} // namespace

std::optional<CString> DataCipher::EncipherBuffer(std::string_view keyText, std::string_view data)
{
    return RunCipher(BCryptEncrypt, keyText, data);
}

std::optional<CString> DataCipher::DecipherBuffer(std::string_view keyText, std::string_view data)
{
    return RunCipher(BCryptDecrypt, keyText, data);
}

std::optional<CString> DataCipher::EncipherPart(std::string_view keyText, std::string_view data,
                                                std::string_view before)
{
    return RunOnPart(BCryptEncrypt, keyText, data, before);
}

std::optional<CString> DataCipher::DecipherPart(std::string_view keyText, std::string_view data,
                                                std::string_view before)
{
    return RunOnPart(BCryptDecrypt, keyText, data, before);
}

std::optional<CString> DataCipher::KeyOfPassword(const CString& password, std::string_view salt)
{
    constexpr int rounds = 200'000; // Encrypted recordings need this number, see EncryptedBody::Mark.
    // A recording is opened several times in a row.
    static std::mutex lock;
    static CString lastPassword, lastSalt, lastKey;
    // The lock also covers the calculation, so a second thread with the same password waits and
    // then gets the finished key.
    const std::lock_guard guard(lock);
    // At first, an empty password and salt equal the stored ones. The check of the key keeps an
    // empty key from being returned for them.
    if (password == lastPassword && salt == lastSalt && !lastKey.empty()) return lastKey;

    BCRYPT_ALG_HANDLE opened = nullptr;
    // PBKDF2 needs the hash opened as an HMAC.
    if (BCryptOpenAlgorithmProvider(&opened, BCRYPT_SHA512_ALGORITHM, nullptr, BCRYPT_ALG_HANDLE_HMAC_FLAG) <
        0)
        return {};
    const Owner<BCRYPT_ALG_HANDLE, CloseAlgorithm> algorithm(opened);
    CString key(32, '\0');
    if (BCryptDeriveKeyPBKDF2(algorithm, PUCHAR(password.data()), ULONG(password.size()), PUCHAR(salt.data()),
                              ULONG(salt.size()), rounds, PUCHAR(key.data()), ULONG(key.size()), 0) < 0)
        return {};
    // Stored only after success, so a failure leaves the former key and its password together.
    lastPassword = password;
    lastSalt = salt;
    return lastKey = key;
}

std::optional<CString> DataCipher::NewSalt(size_t bytes)
{
    CString salt(bytes, '\0');
    // With this flag, Windows chooses the generator itself and expects no algorithm handle.
    if (BCryptGenRandom(nullptr, PUCHAR(salt.data()), ULONG(bytes), BCRYPT_USE_SYSTEM_PREFERRED_RNG) < 0)
        return {};
    return salt;
}

std::optional<CString> DataCipher::PackDataFile(std::string_view content)
{
    // The length is stored because the padding hides it. A content of 20 bytes becomes a file of
    // 48: 16 for the header and 32 encrypted.
    const PackedHeader header{.length = uint32_t(content.size())};
    std::optional<CString> file = EncipherBuffer(DATA_FILE_KEY, content);
    if (file) file->insert(0, reinterpret_cast<const char*>(&header), sizeof header);
    return file;
}

bool DataCipher::IsPacked(std::string_view beginning)
{
    const PackedHeader header;
    return beginning.starts_with({header.mark, sizeof header.mark});
}

std::optional<CString> DataCipher::UnpackDataFile(std::string_view file)
{
    PackedHeader header;
    if (!IsPacked(file)) return CString(file);
    // A file with the mark but without a complete header counts as damaged, unlike one without the
    // mark, which is returned as it is.
    if (file.size() < sizeof header) return {};
    std::memcpy(&header, file.data(), sizeof header);
    file.remove_prefix(sizeof header);
    // The length may not exceed the data, so the resizing below can only cut off padding and not
    // add bytes.
    if (file.size() % 16 || header.length > file.size()) return {};
    std::optional<CString> content = DecipherBuffer(DATA_FILE_KEY, file);
    if (content) content->resize(header.length);
    return content;
}
