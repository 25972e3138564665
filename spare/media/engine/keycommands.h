// The keys that control a running conversion.
#pragma once

#include "media/engine/conversionjob.h"

class KeyCommands
{
public:
    explicit KeyCommands(ConversionJob& job) : job(job) {}
    KeyCommands(const KeyCommands&) = delete;
    ~KeyCommands() { av_log_set_level(levelBefore); }

    // Returns whether the key stops the job. -1 stands for no key.
    bool CheckKeyboard(int key);

private:
    void ChangeDump();
    void SetDebugMode(int mode);
    void Execute();
    void SendToFilters(bool toAll) const;

    ConversionJob& job;
    char command = 0; // "c", "C" or "d" while its line is being typed
    CString line;
    int debugMode = 0;
    const int levelBefore = av_log_get_level();
};
