#include "editor/effects/pixels/picturefiles.h"

#include <tuple>

#include "editor/effects/pixels/bitmaps.h"
#include "editor/effects/pixels/scaling.h"
#include "editor/effects/recentvalues.h"
#include "framework/wide.h"
#include "recfile/data/datafiles.h"

SharedImage LoadPicture(const CString& path)
{
    const ImagePtr bitmap = LoadDataFileImage(path);
    PixelImage image = bitmap ? FromBitmap(*bitmap) : PixelImage();
    return image.IsValid() ? std::make_shared<const PixelImage>(std::move(image)) : nullptr;
}

SharedImage CachedPicture(const CString& path)
{
    WIN32_FILE_ATTRIBUTE_DATA file;
    if (path.empty() || !GetFileAttributesExW(WidePath(path).c_str(), GetFileExInfoStandard, &file))
        return nullptr;
    static RecentValues<std::tuple<CString, DWORD, DWORD>, SharedImage, 12> recent;
    return recent.Get({path, file.ftLastWriteTime.dwLowDateTime, file.nFileSizeLow},
                      [&] { return WithFewerPixels(LoadPicture(path), 1 << 23); });
}
