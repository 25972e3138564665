// Flash movies: writing them, and looking into them.
#pragma once

#include "formats/swfexporter.h"
#include "formats/swfheader.h"

SwfHeader ReadSwfHeader(const CString& path);
