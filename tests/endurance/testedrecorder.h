// The recorder for endurance tests, with a recording in its list.
#pragma once

#include "tests/endurance/testedprogram.h"
#include "tests/e2e/runningrecorder.h"

class TestedRecorder : public TestedProgram
{
public:
    ~TestedRecorder() override { program.reset(); }

    void Prepare() override;
    CString Written() const override;

private:
    std::unique_ptr<Program> Start() override;
    HWND MainWindow() const override { return panel; }
    bool Restore() override;
    CString Folder() const;

    const Installation product;
    WaitingEditor editor;
    HWND panel = nullptr;
    CString atStart;
};
