// The application object of the recorder. It works for an editor that waits for it, and ends at once if there
// is none.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <optional>

#include "common/drawing/images.h"
#include "framework/app.h"
#include "framework/dialog.h"
#include "framework/gdiplussession.h"
#include "recorder/settings/recordersettings.h"
#include "skin/skinhost.h"

// What the user must know about an earlier run. A thread that looks for its files may add it at any time.
class News
{
public:
    void Add(const CString& message);
    CString Take(); // empties it

private:
    std::mutex lock;
    CString text;
};

class RecorderApp : public CWinApp, public SkinHost
{
public:
    int DoMessageBox(const CString& text, UINT type) override;
    void ShowHelp() override;
    // Returns whether it was open. onMessageWindow is called when it is closed.
    bool CloseHelp();

    // The program writes only to this folder and to the output folder.
    CString TempFolder() const { return settings.TempFolder(); }

    // Passes a text of FilesForEditor to the editor, which is empty if there is no recording. If the editor
    // can't get a file, the user is told where it is.
    void HandBack(const CString& files);
    // Does the same without messages. Returns what the editor has received.
    CString TellEditor(const CString& files);
    // Shows the news if there are any.
    void TellNews();

    RecorderSettings settings;
    const std::shared_ptr<News> news = std::make_shared<News>();
    // Called before a message or the help appears, and when it is closed. It must not be recorded.
    std::function<void(bool isOpen)> onMessageWindow = [](bool) {};

protected:
    void LoadLook();
    // The default settings are copied if the folder has none yet. Returns false if another program holds the
    // file and the user doesn't want to wait.
    bool LoadSettings(const CString& shippedFolder, const CString& writableFolder);
    void PrepareTempFolder() const;
    void EmptyTempFolder() const;

private:
    enum FolderState
    {
        Usable,
        Away, // It may come back, as on a stick or a server.
        Gone
    };

    void FollowMove(const CString& former, const CString& folder, const CString& shippedFolder);
    void ChooseUsualFolder();
    FolderState StateOf(const CString& folder) const;
    bool InitInstance() override;
    int ExitInstance() override;

    CHandle instanceMapping;
    std::optional<GdiplusSession> gdiplus;
    ImagePtr captionImage;
    CDialog* help = nullptr; // the frontmost one, while it is open
};
