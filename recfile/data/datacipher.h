// Encrypts data files and protected recordings with AES-256 in CBC mode, using Windows. Data files have a
// known key, which only prevents accidental changes.
#pragma once

#include <optional>

#include "framework/text.h"

namespace DataCipher {

// The key text is truncated or padded with zeros to 32 bytes, and the data is padded to a multiple of 16
// bytes. Returns nothing if Windows fails.
std::optional<CString> EncipherBuffer(std::string_view keyText, std::string_view data);
std::optional<CString> DecipherBuffer(std::string_view keyText, std::string_view data);

// Convert a part of longer data, whose size stays the same. `before` is the encrypted data before the part,
// of which the last 16 bytes are used. Only the last part may have a size that isn't a multiple of 16 bytes.
std::optional<CString> EncipherPart(std::string_view keyText, std::string_view data, std::string_view before);
std::optional<CString> DecipherPart(std::string_view keyText, std::string_view data, std::string_view before);

// Calculates a key of 32 bytes, which takes a fraction of a second. Returns nothing if Windows fails.
std::optional<CString> KeyOfPassword(const CString& password, std::string_view salt);
// Returns random bytes, which make the keys of equal passwords different. Returns nothing if Windows fails.
std::optional<CString> NewSalt(size_t bytes);

// Convert data files to and from their stored form. Unpacking also accepts unencrypted files.
std::optional<CString> PackDataFile(std::string_view content);
std::optional<CString> UnpackDataFile(std::string_view file);
// Returns whether a file that starts with these bytes is encrypted.
bool IsPacked(std::string_view beginning);
constexpr size_t MarkBytes = 4;

} // namespace DataCipher
