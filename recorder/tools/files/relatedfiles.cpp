#include "recorder/tools/files/relatedfiles.h"

#include <algorithm>

#include "common/files/paths.h"
#include "framework/filedraft.h"
#include "framework/wide.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/longwork.h"

// A film that was made from a recording can have the same name and the same webcam film.
static bool HasNamesake(const CString& recording)
{
    return std::ranges::any_of(OutputFormats, [&](const OutputFormatInfo& info) {
        return FormatOfPath(recording) != &info && FileExists(WithoutExtension(recording) + info.extension);
    });
}

CStringArray FurtherPartsOf(const CString& recording)
{
    if (!FileExists(recording)) return {};
    CStringArray parts = PartsOf(recording);
    parts.erase(parts.begin());
    return parts;
}

void SetAside(const CStringArray& files)
{
    for (const CString& file : files) MoveFileW(WidePath(file).c_str(), WidePath(UnusedPath(file)).c_str());
}

void SetOldWebcamFilmAside(const CString& recording, const CString& film)
{
    const CString old = WebcamFilmOf(recording);
    if (FileExists(old) && !IsSameFile(old, film) && !HasNamesake(recording)) SetAside({old});
}

CString WebcamFilmFor(const CString& target, const CString& film, const ProgressCallback& onProgress)
{
    SetOldWebcamFilmAside(target, film);
    const CString shared = WebcamFilmOf(target);
    if (!FileExists(film)) return film;
    // A link needs no room on the disk.
    const bool isShared =
        IsSameFile(shared, film) ||
        (!FileExists(shared) && (CreateHardLinkW(WidePath(shared).c_str(), WidePath(film).c_str(), nullptr) ||
                                 CopySafely(film, shared, onProgress)));
    return isShared ? shared : film;
}
