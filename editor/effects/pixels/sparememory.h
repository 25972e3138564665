// The memory of images that are gone waits for the next ones of their size. A film in the making keeps a lot
// of it: after its end most can go.
#pragma once

void DropSpareImageMemory();
