// Fetches what an address names. Each call waits for its end: make it on a worker. An answer with another
// status than 200 is a failure, and so is one that ends before its length.
#pragma once

#include <span>

#include "framework/text.h"

// As much as the buffer holds; the total is the number of bytes stored.
bool DownloadUrlToBuffer(const CString& url, std::span<char> buffer, size_t& total);
// The file is made anew once the server has agreed, and keeps what came before a failure. The log, if one is
// named, then gets the step that failed and Windows' error.
bool DownloadUrlToFile(const CString& url, const CString& path, const CString& logPath = {});

// Whether it gives at least one byte.
bool CheckUrlReadable(const CString& url);
// Whether a server answers at all, with whatever status.
bool ProbeUrl(const CString& url);
