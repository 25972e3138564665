// Reuses the memory of the captured frames. The pool limits the memory if the writer is too slow. Only one
// thread takes pictures, but any thread can release them.
#pragma once

#include <memory>
#include <vector>

#include "recfile/overlays/dibcanvas.h"

using SharedCanvas = std::shared_ptr<const DibCanvas>;

class PicturePool
{
public:
    explicit PicturePool(CSize size) : size(size) {}

    // Returns a picture that isn't in use, or null.
    SharedCanvas Take();

private:
    const CSize size;
    std::vector<SharedCanvas> pictures;
};
