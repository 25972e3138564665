#include "recorder/tools/files/relatedfiles.h"

#include <algorithm>

#include "common/files/fileaccess.h"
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
    if (FileExists(old) && !IsSameFile(old, film) && !HasNamesake(recording))
        SetAside(WebcamFilesOf(recording));
}

CString WebcamFilmFor(const CString& target, const CString& film, const ProgressCallback& onProgress)
{
    SetOldWebcamFilmAside(target, film);
    const CString shared = WebcamFilmOf(target);
    const CStringArray files = FilesOfWebcamFilm(film);
    if (files.empty() || FileExists(shared)) return IsSameFile(shared, film) ? shared : film;
    CStringArray made;
    for (const CString& file : files) {
        const double done = double(made.size()) / double(files.size());
        const CString to = made.empty() ? shared : UnusedPath(NameOfPart(shared, int(made.size()) + 1));
        // A link needs no room on the disk.
        if (!CreateHardLinkW(WidePath(to).c_str(), WidePath(file).c_str(), nullptr) &&
            !CopySafely(file, to, PartOfWork(onProgress, done, done + 1 / double(files.size())))) {
            for (const CString& unused : made) ForceDeleteFile(unused);
            return film;
        }
        made.push_back(to);
    }
    return shared;
}
