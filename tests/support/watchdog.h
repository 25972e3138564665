// Ends the program with a trace of all its threads when a test stands still or never comes to an end.
//
// A test may be slow: while the program uses the processor, or a helper waits for another program, it works.
#pragma once

void StartWatchdog();
