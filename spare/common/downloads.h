// Downloads files. The calls block until they are done, so make them on a worker thread. Any HTTP status but
// 200 is a failure, and so is an answer that is shorter than announced.
#pragma once

#include <span>

#include "framework/text.h"

// Stores as much as fits into the buffer. `total` is the number of bytes stored.
bool DownloadUrlToBuffer(const CString& url, std::span<char> buffer, size_t& total);
// Creates the file once the server has agreed. After a failure, the file keeps what was received until then,
// and the log, if there is one, gets the failed step and the Windows error.
bool DownloadUrlToFile(const CString& url, const CString& path, const CString& logPath = {});

// Returns whether the address delivers at least one byte.
bool CheckUrlReadable(const CString& url);
// Returns whether a server answers at all, with any status.
bool ProbeUrl(const CString& url);
