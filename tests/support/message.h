// Tests the message box of the program.
#pragma once

#include <windows.h>

// Shows the text as a question, takes a picture and clicks "Yes".
void AnswerQuestion(int textId, int firstButton, const char* picture);

// Presses a key in a message box. It ignores keys at first, so this waits until it takes them.
void PressKeyInMessage(HWND box, WORD key);
