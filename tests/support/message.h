// The program's own message box, as its user meets it.
#pragma once

// Asks the text as a question over a window, takes a picture and clicks "Yes".
void AnswerQuestion(int textId, int firstButton, const char* picture);
