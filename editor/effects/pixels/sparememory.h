// The memory of images.
#pragma once

// The memory of deleted images is kept and reused for new ones of the same size. This releases most of it.
// Call it at the end of a production, which leaves a lot of unused memory.
void DropSpareImageMemory();

// While an object of this class exists, its thread gets std::bad_alloc if there isn't enough memory for an
// image. Otherwise, the image is empty and isn't drawn, so that a missing mask or blur would show what it
// hides.
class NeedsAllImages
{
public:
    NeedsAllImages() : before(isActive) { isActive = true; }
    NeedsAllImages(const NeedsAllImages&) = delete;
    ~NeedsAllImages() { isActive = before; }
    static bool IsActive() { return isActive; }

private:
    const bool before;
    static thread_local bool isActive;
};
