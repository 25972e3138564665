// Compresses a film to an AVI file, and plays both for comparison. The work continues while the dialog is
// open. "Stop" and closing the dialog cancel it.
#pragma once

#include <atomic>
#include <memory>
#include <optional>

#include "recorder/tools/avi/avicompression.h"
#include "recorder/tools/avi/filmview.h"
#include "recorder/tools/avi/resource.h"
#include "recorder/tools/tool.h"
#include "skin/skindialog.h"

class AviCompressDialog : public SkinDialog
{
public:
    // Starts with the selected file if it is an AVI file.
    explicit AviCompressDialog(const ToolCall& call);

    CString result; // the last file that was created

private:
    bool OnInitDialog() override;
    void OnOK() override {}
    void OnCloseButton() override { OnCancel(); }
    void OnCancel() override;

    void TakeSource(const CString& path);
    void OnSourceChanged();
    void ChooseSource();
    void ChooseDestination();
    void RememberCompressor();
    void PlaySource() { Play(ItemText(IDC_COMPRESS_SOURCE)); }
    void PlayDestination() { Play(ItemText(IDC_COMPRESS_DESTINATION)); }
    void Play(const CString& path);
    bool MayCancelWork();
    void Stop();
    bool MayStart() const;
    void StartCompress();
    void Finish(AviCompression::Result outcome, bool wasCancelled, const CString& notes);
    void ShowButtons();

    const CString iniPath;
    AviCompression job;
    bool isSilent = true; // There is no source yet, or the chosen one has no sound.
    CComboBox compressors;
    FilmView video;
    std::optional<CThread> worker;
    bool isStopping = false;
    // Whether the user is asked about cancelling. The worker may outlive the dialog.
    const std::shared_ptr<std::atomic<bool>> isAsking = std::make_shared<std::atomic<bool>>(false);
};

CString CompressAvi(const ToolCall& call);
