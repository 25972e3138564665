// Gives an output the chapters of an input, as far as they lie in its stretch of time. Ask between the
// opening of the files and the job's own start.
#pragma once

class InputFile;
class OutputFile;

void CopyChapters(const InputFile& input, OutputFile& output, bool withTexts);
