// Copies the chapters of an input to an output, as far as they lie in its time range. Call it after the files
// have been opened and before the job starts.
#pragma once

class InputFile;
class OutputFile;

void CopyChapters(const InputFile& input, OutputFile& output, bool withTexts);
