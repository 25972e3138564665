// The recorder's application object. The recorder works for a waiting editor and ends at once when there is
// none.
#pragma once

#include <memory>
#include <optional>

#include "common/drawing/images.h"
#include "framework/app.h"
#include "framework/gdiplussession.h"
#include "recorder/settings/recordersettings.h"
#include "skin/skinhost.h"

class RecorderApp : public CWinApp, public SkinHost
{
public:
    int DoMessageBox(const CString& text, UINT type) override;
    void ShowHelp() override;

    // Everything that the program writes lies here or in the output folder.
    const CString& WritableFolder() const { return settings.programFolder; }
    // Emptied at each start and end. It is not "Temp" itself, where users may keep their recordings.
    CString TempFolder() const { return WritableFolder() + "\\Temp\\Work"; }

    static constexpr char BeforeWebcamFile[] = " | ";
    // Gives the editor the new recording with its webcam file behind it, or no text when there is none. The
    // user is told where a file lies that the editor cannot get.
    void HandBack(const CString& files);
    // The same without a word. Returns what the editor has got.
    CString TellEditor(const CString& files);

    RecorderSettings settings;

protected:
    void LoadLook();
    // The shipped settings are those of a folder that has none yet.
    void LoadSettings(const CString& shippedFolder, const CString& writableFolder);
    void PrepareTempFolder() const;
    void EmptyTempFolder() const;

private:
    bool InitInstance() override;
    int ExitInstance() override;

    CHandle instanceMapping;
    std::optional<GdiplusSession> gdiplus;
    ImagePtr captionImage;
};
