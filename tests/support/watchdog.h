// If a test makes no progress or takes too long, ends the program and prints the stack traces of all its
// threads.
//
// A slow test isn't ended as long as the program uses the processor or NoteActivity is called.
#pragma once

void StartWatchdog();
