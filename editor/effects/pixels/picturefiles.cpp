/*
 * Loads pictures as shared, read-only images. Both cached lookups use one store whose key is the
 * path with its file stamp, so a changed stamp leads to a new load. They differ in whether the
 * stamp is forgotten first and whether a failed load is repeated.
 */
#include "editor/effects/pixels/picturefiles.h"

#include <utility>

#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/filestamp.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/effects/recentvalues.h"
#include "recfile/data/datafiles.h"

SharedImage LoadPicture(const CString& path)
{
    const ImagePtr bitmap = LoadDataFileImage(path);
    PixelImage image = bitmap ? FromBitmap(*bitmap) : PixelImage();
    return image.IsValid() ? std::make_shared<const PixelImage>(std::move(image)) : nullptr;
}

static SharedImage CachedPicture(const CString& path, const FileStamp& stamp, bool triesAgain)
{
    // A default stamp ends the lookup before the cache is touched.
    if (stamp == FileStamp()) return nullptr;
    static RecentValues<std::pair<CString, FileStamp>, SharedImage, 12> recent;
    return recent.Get(
        {path, stamp},
        [&] {
            const SharedImage picture = WithFewerPixels(LoadPicture(path), 1 << 23);
            return picture && picture->IsValid() ? picture : nullptr; // there may be memory later
        },
        [&](const SharedImage& picture) { return picture || !triesAgain; });
}

SharedImage CachedPicture(const CString& path)
{
    ForgetFileStamp(path); // so that the frames also use the file that is loaded now
    return CachedPicture(path, KnownFileStamp(path), true);
}

SharedImage CachedPictureForFrame(const CString& path)
{
    return CachedPicture(path, KnownFileStamp(path), false);
}
