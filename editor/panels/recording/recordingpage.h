// The pages for voice and webcam recordings, which contain the dialogs for recording.
#pragma once

#include "editor/panels/recording/resource.h"
#include "editor/panels/taskpage.h"

// Hosts one recording dialog as a child window in the content area and passes questions and orders
// about running work on to it. Any Dialog must offer Name, Create, PlaceOn, IsRecording, Stop and
// StopWaiting. Project changes don't affect it, so Refill is empty.
template<class Dialog>
class RecordingPage : public TaskPage
{
public:
    explicit RecordingPage(PageHost& host) : TaskPage(IDD_RECORDING_PAGE, host, Dialog::Name), dialog(host) {}

    bool IsWorking() const override { return dialog.IsRecording(); }
    void FinishWork() override { dialog.Stop(); }
    void StopWaiting() override { dialog.StopWaiting(); }

private:
    bool OnInitDialog() override
    {
        TaskPage::OnInitDialog();
        dialog.Create(*this);
        return false;
    }
    void Arrange(const CRect& content) override { dialog.PlaceOn(content); }
    void Refill(unsigned, bool) override {}

    Dialog dialog;
};
