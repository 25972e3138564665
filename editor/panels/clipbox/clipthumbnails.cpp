/*
 * Keeps small pictures of the clip box's files in memory and has the lacking ones made by jobs.
 * Want sorts the visible files into those without a thumbnail and those to check, MakeNext hands
 * the first of them to the queue, and Take stores the result and calls MakeNext again, so the work
 * goes on until both lists are empty. A job gets copies of the path and the stamp. The lists and
 * the map are changed only in the function that it returns.
 */
#include "editor/panels/clipbox/clipthumbnails.h"

#include "common/files/paths.h"
#include "editor/project/itempictures.h"
#include "editor/project/mediaimport.h"
#include "editor/resource.h"
#include "media/framegrabs.h"
#include "media/mediareader.h"

namespace {

constexpr double MostWidth = 480, MostHeight = 270; // enough for a cell on a large screen with scaling
constexpr size_t MostKept = 60;                     // 30 MB

ImagePtr FirstPicture(const CString& path, const std::stop_token& stop)
{
    const ItemKind kind = ClassifyMediaFile(path);
    const bool isRecording = IsRecordingName(path);
    if (kind == ItemKind::Picture || isRecording)
        return GetItemFrameAt({.itemKind = kind, .sourcePath = path, .fromRecording = isRecording}, 0);
    // Doesn't need the length. If a film doesn't contain it, it would be read to its end.
    MediaReader film;
    if (!film.Open(path, stop)) return nullptr;
    return FirstVisiblePicture([&](int64_t ms) { return film.GetFrameAtTime(-1, ms); });
}

ImagePtr MakeThumbnail(const CString& path, const std::stop_token& stop)
{
    if (stop.stop_requested()) return nullptr;
    ImagePtr picture = FirstPicture(path, stop);
    if (!picture) return nullptr;
    const double width = picture->GetWidth(), height = picture->GetHeight();
    // The smaller factor makes both sides fit: 1920 x 1080 gives 0.25 and so 480 x 270, and 1080 x
    // 1920 gives about 0.14 and so 151 x 270.
    const double factor = std::min(MostWidth / width, MostHeight / height);
    if (factor >= 1) return picture;
    return ResizeImage(picture.get(), std::max(1, int(width * factor)), std::max(1, int(height * factor)));
}

} // namespace

ClipThumbnails::ClipThumbnails(CWnd& window, OnPicture onPicture)
    : onPicture(std::move(onPicture)), soundPicture(LoadImageFromResource(IDB_SOUND_FILE)), jobs(window)
{
}

void ClipThumbnails::Want(const CStringArray& visible, const CStringArray& listed)
{
    std::set<CString> others(listed.begin(), listed.end());
    for (const CString& path : visible) others.erase(path);
    // A path that is visible again leaves its old place and is appended below, so the list stays
    // in the order of last use.
    std::erase_if(shown, [&](const CString& path) { return !others.contains(path); });
    shown.insert(shown.end(), visible.begin(), visible.end());
    // The front holds the oldest paths, which go first. With 70 visible files the limit rises to
    // 70, so none of those is dropped.
    if (const size_t most = std::max(MostKept, visible.size()); shown.size() > most)
        shown.erase(shown.begin(), shown.end() - ptrdiff_t(most));
    const std::set<CString> kept(shown.begin(), shown.end());
    std::erase_if(made, [&](const auto& each) { return !kept.contains(each.first); });
    waiting.clear();
    unchecked.clear();
    for (const CString& path : visible)
        if (ClassifyMediaFile(path) == ItemKind::Audio)
            made[path] = {soundPicture};
        else
            (made.contains(path) ? unchecked : waiting).push_back(path);
    // The others don't wait for a network drive that is still away.
    std::ranges::stable_partition(waiting, [this](const CString& path) { return !missing.contains(path); });
    std::erase_if(missing, [&](const CString& path) { return !std::ranges::count(waiting, path); });
    // Doesn't wait for a file that is no longer needed.
    if (jobs.IsBusy() && !std::ranges::count(Next(), current)) jobs.Cancel();
    // While a job is running, its result calls MakeNext, so none is started here.
    if (!jobs.IsBusy()) MakeNext();
}

Gdiplus::Image* ClipThumbnails::Of(const CString& path) const
{
    const auto found = made.find(path);
    return found == made.end() ? nullptr : found->second.picture.get();
}

void ClipThumbnails::MakeNext()
{
    if (Next().empty()) return;
    current = Next().front();
    const auto former = made.find(current);
    const FileStamp known = former == made.end() ? FileStamp() : former->second.file;
    jobs.Add([this, path = current, known](const std::stop_token& stop) -> std::function<void()> {
        // Is read before the picture. If the file is replaced in between, the old stamp is stored,
        // and the next check makes the thumbnail again.
        const FileStamp file = ReadFileStamp(path);
        // The thumbnail of a file that is gone is also kept.
        if (known != FileStamp() && (file == known || file == FileStamp()))
            return [this, path] {
                // Without this, MakeNext would choose the same path again and never get to the
                // end.
                std::erase(unchecked, path);
                MakeNext();
            };
        const std::shared_ptr<Gdiplus::Bitmap> picture = MakeThumbnail(path, stop);
        return [this, path, file, picture, isMissing = !picture && !FileExists(path)] {
            Take(path, {picture, file}, isMissing);
        };
    });
}

void ClipThumbnails::Take(const CString& path, Thumbnail thumbnail, bool isMissing)
{
    std::erase(waiting, path);
    std::erase(unchecked, path);
    if (isMissing) {
        missing.insert(path);
    } else {
        missing.erase(path);
        // A file that exists but has no picture is also stored, with a null picture, so it isn't
        // tried again while its stamp stays the same.
        made[path] = std::move(thumbnail);
    }
    onPicture(path);
    MakeNext();
}
