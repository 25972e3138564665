// Writes and examines Flash movies.
#pragma once

#include "formats/swfexporter.h"
#include "formats/swfheader.h"

SwfHeader ReadSwfHeader(const CString& path);
