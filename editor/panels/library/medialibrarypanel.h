// The page that shows the media library as a tree. All projects share it, and every change is saved
// immediately.
#pragma once

#include <map>

#include "editor/panels/library/medialibrary.h"
#include "editor/panels/taskpage.h"
#include "skin/lists/treelistframe.h"

class MediaLibraryPanel : public TaskPage
{
public:
    explicit MediaLibraryPanel(PageHost& host);

    static CString LibraryPath();

private:
    bool OnInitDialog() override;
    void Arrange(const CRect& content) override
    {
        frame.Move(content);
        frame.StretchLastColumn();
    }
    void Refill(unsigned, bool) override {}
    bool IsLive(int command) const override;
    bool PreTranslateMessage(MSG& message) override;

    struct LibraryFile
    {
        MediaLibrary library;
        bool isUnread = false; // The file exists but could not be read, so it must not be overwritten.
        CString error;         // shown when the user opens the page
    };
    static LibraryFile ReadLibraryFile(const CString& path);
    bool LoadLibraryFile(); // returns false if the user cancels
    LRESULT OnShowWindow(WPARAM shown, LPARAM);
    void FillTree(int selected);
    // The function returns the entry to select. If the file can't be written, nothing changes.
    void Change(const std::function<int(MediaLibrary&)>& edit);
    int SelectedEntry() const;
    int SelectedFolder() const; // also -1 for a media file
    CString GetSelectedItemPath() const;
    void AddMediaItems(const CStringArray& paths, int folder);

    void NewFolder();
    void ImportMedia();
    LRESULT OnLibraryChanged(WPARAM, LPARAM payload);
    void RenameEntry();
    bool ConfirmRemoval() const;
    void RemoveEntry();
    void ExportLibrary();
    void ImportLibrary();
    void AddToTimeline();
    void PreviewSelected();
    void ShowProperties();
    void ExportItem();

    MediaLibrary library;
    struct Savings;
    const std::shared_ptr<Savings> savings;
    bool isUnread = false;
    CString loadError;
    const ImagePtr pictures[5]{LoadImageFromResource(IDB_FOLDER), LoadImageFromResource(IDB_FOLDER_OPEN),
                               LoadImageFromResource(IDB_MEDIA_ITEM), LoadImageFromResource(IDB_SOUND_ITEM),
                               LoadImageFromResource(IDB_PICTURE_ITEM)};
    TreeListFrame frame;
    std::map<CString, HTREEITEM> items; // by the ids of the entries
};
