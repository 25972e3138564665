// Reuses the memory of deleted images for new ones of the same size. Call this function at the end of a
// production, which leaves a lot of unused memory.
#pragma once

void DropSpareImageMemory();
