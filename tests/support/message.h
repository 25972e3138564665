// Tests the message box of the program.
#pragma once

// Shows the text as a question, takes a picture and clicks "Yes".
void AnswerQuestion(int textId, int firstButton, const char* picture);
