#include "recorder/tools/files/relatedfiles.h"

#include <algorithm>
#include <ranges>

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"

namespace {

// Returns nothing if the recording doesn't exist. Call it before the recording is replaced, and SetAside
// afterwards.
CStringArray FurtherPartsOf(const CString& recording)
{
    if (!FileExists(recording)) return {};
    CStringArray parts = PartsOf(recording);
    parts.erase(parts.begin());
    return parts;
}

// Gives the files free names. TakeKeptFiles returns them for the user, whose projects may contain these
// files.
void SetAside(const CStringArray& files)
{
    for (const CString& file : files) {
        const CString unused = UnusedPath(file);
        if (MoveFileW(WidePath(file).c_str(), WidePath(unused).c_str())) NoteRenamedFile(file, unused);
    }
}

// Also returns true for a copy that an earlier conversion has made.
bool IsSameWebcamFilm(const CString& film, const CString& other)
{
    return FileExists(film) && FileExists(other) && GetFileSizeByName(film) == GetFileSizeByName(other);
}

// Sets an older webcam film aside that the new recording would get, unless it is this film. If the recording
// has replaced another one, a film that was made from that one can have the same name, and loses it, too.
// Otherwise, a file with this name keeps its webcam film. So does a recording if only a film that was made
// from it is replaced, and the new one has no webcam film. TakeKeptFiles tells which files get a wrong one.
void SetOldWebcamFilmAside(const CString& recording, const CString& film, bool hasReplaced)
{
    const CString old = WebcamFilmOf(recording);
    if (!FileExists(old) || IsSameFile(old, film)) return;
    const CStringArray namesakes = NamesakesOf(recording);
    const bool belongedToReplaced = hasReplaced && (FileExists(film) || OwnsWebcamFilm(recording));
    if (belongedToReplaced || namesakes.empty()) SetAside(WebcamFilesOf(recording));
    if (namesakes.empty() || !(FileExists(film) || FileExists(old))) return;
    NoteLine(LoadText(FileExists(film) ? IDS_SHARED_WEBCAM_FILM : IDS_WEBCAM_FILM_OF_OTHERS));
    std::ranges::for_each(namesakes, NoteLine);
}

// Tells the user that the webcam film has kept its name.
void NoteUnmovedWebcamFilm(const CString& film)
{
    NoteLine(Format(LoadText(IDS_WEBCAM_FILM_STAYS).c_str(), film.c_str()) +
             DescribeWriteError(TakeWriteError()));
}

} // namespace

CStringArray NamesakesOf(const CString& recording)
{
    CStringArray files;
    for (const OutputFormatInfo& info : OutputFormats)
        if (const CString file = WithoutExtension(recording) + info.extension;
            FormatOfPath(recording) != &info && FileExists(file))
            files.push_back(file);
    return files;
}

bool OwnsWebcamFilm(const CString& path)
{
    const CString title = WithoutExtension(path);
    const auto exists = [&](OutputFormat format) { return FileExists(title + InfoOf(format).extension); };
    const bool isRecording = HasFormat(path, OutputFormat::Wqz) || HasFormat(path, OutputFormat::Exe);
    return isRecording || !(exists(OutputFormat::Wqz) || exists(OutputFormat::Exe));
}

CString NameForCut(const CString& source, const CString& extension)
{
    return WithoutExtension(source) + "_cut" + extension;
}

CString NameForStreams(const CString& source, bool videoOnly, const CString& extension)
{
    return WithoutExtension(source) + (videoOnly ? "_pictures" : "_sound") + extension;
}

CStringArray KeepParts(const std::list<FileDraft>& parts, const CString& target)
{
    const CStringArray replaced = FurtherPartsOf(target);
    const bool isReplaced = KeepFinishedFile(parts.front().Path(), target);
    if (isReplaced) SetAside(replaced);
    CStringArray files{target};
    bool isComplete = isReplaced;
    for (const FileDraft& part : parts | std::views::drop(1)) {
        const CString name = NameOfPart(target, int(files.size()) + 1);
        // The user was only asked whether to replace the first one. If that is still there, the new parts
        // must not seem to belong to it.
        const CString file = UnusedPath(isReplaced ? name : NumberedPath(name, 2));
        const bool isKept = KeepFinishedFile(part.Path(), file);
        if (isKept && !isReplaced) NoteKeptFile(file);
        isComplete &= isKept;
        files.push_back(file);
    }
    return isComplete ? files : CStringArray();
}

CString NameForWebcamFilm(const CString& target, const CString& film)
{
    const auto hasOther = [&](const CString& path) {
        const CString shared = WebcamFilmOf(path);
        return FileExists(shared) && !IsSameWebcamFilm(film, shared) && !NamesakesOf(path).empty();
    };
    if (!FileExists(film) || FileExists(target) || !hasOther(target)) return target;
    for (int number = 2;; ++number)
        if (const CString path = NumberedPath(target, number); !FileExists(path) && !hasOther(path))
            return path;
}

void NoteName(const CString& chosen, const CString& used)
{
    if (used != chosen) NoteLine(Format(LoadText(IDS_NAME_OF_OTHER_FILM).c_str(), used.c_str()));
}

bool WriteNewFilm(const CString& target, const CStringArray& sources, const FileWork& work,
                  const ProgressCallback& onProgress)
{
    const bool isReplaced = FileExists(target);
    const CStringArray replaced = FurtherPartsOf(target);
    if (!WriteBeside(target, work, onProgress)) return false;
    SetAside(replaced);
    const CString webcamFilm = WebcamFilmOf(target);
    const bool belongsToSource = std::ranges::any_of(sources, [&](const CString& source) {
        return IsSameFile(source, webcamFilm) || IsSameFile(WebcamFilmOf(source), webcamFilm);
    });
    if (!belongsToSource) SetOldWebcamFilmAside(target, "", isReplaced);
    return true;
}

CString WebcamFilmFor(const CString& target, const CString& film, bool hasReplaced,
                      const ProgressCallback& onProgress)
{
    const CString shared = WebcamFilmOf(target);
    if (IsSameWebcamFilm(film, shared)) return shared;
    SetOldWebcamFilmAside(target, film, hasReplaced && FileExists(film));
    const CStringArray files = FilesOfWebcamFilm(film);
    if (files.empty()) return film;
    if (FileExists(shared)) { // It could not be set aside.
        NoteUnmovedWebcamFilm(film);
        return film;
    }
    CStringArray made;
    for (const CString& file : files) {
        const double done = double(made.size()) / double(files.size());
        const CString to = made.empty() ? shared : UnusedPath(NameOfPart(shared, int(made.size()) + 1));
        // A link needs no room on the disk, but keeps the access rights of the old folder.
        const bool mayLink = GetFolderOfPath(to) == GetFolderOfPath(file);
        if (!(mayLink && CreateHardLinkW(WidePath(to).c_str(), WidePath(file).c_str(), nullptr)) &&
            !CopySafely(file, to, PartOfWork(onProgress, done, done + 1 / double(files.size())))) {
            for (const CString& unused : made) ForceDeleteFile(unused);
            NoteUnmovedWebcamFilm(film);
            return film;
        }
        made.push_back(to);
    }
    return shared;
}
