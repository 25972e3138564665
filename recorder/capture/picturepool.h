// The pictures that frames are grabbed into, made once and used again and again. The pool bounds the memory
// of a recording whose writer falls behind. One thread takes pictures, any may let them go.
#pragma once

#include <memory>
#include <vector>

#include "recfile/overlays/dibcanvas.h"

using SharedCanvas = std::shared_ptr<const DibCanvas>;

class PicturePool
{
public:
    explicit PicturePool(CSize size) : size(size) {}

    // One that nobody holds, or null.
    SharedCanvas Take();

private:
    const CSize size;
    std::vector<SharedCanvas> pictures;
};
