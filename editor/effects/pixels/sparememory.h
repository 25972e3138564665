// The memory of deleted images is kept and reused for new ones of the same size.
#pragma once

// Releases most of it. Call this at the end of a production, which leaves a lot of unused memory.
void DropSpareImageMemory();
