/*
 * Shows the media library as a tree and carries out the commands on it. Edits pass through Change,
 * which applies them to a copy, saves that copy and then refills the tree; the tree is never
 * edited entry by entry. The map items links record ids to tree items, and the selection is always
 * translated back into an index of library.entries. Commands for a single file first ask
 * GetSelectedItemPath where the file is now. Slow disk work runs under AskWithCancel, so it gets
 * copies of what it needs, and an empty optional means that the user cancelled.
 */
#include "editor/panels/library/medialibrarypanel.h"

#include <mutex>
#include <set>

#include "common/files/downloaded.h"
#include "common/files/movedfolder.h"
#include "common/files/paths.h"
#include "editor/dialogs/rename/renamedialog.h"
#include "editor/panels/library/resource.h"
#include "editor/project/resource.h"
#include "editor/panels/mediafiles.h"
#include "editor/places.h"
#include "editor/project/mediaimport.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/resources.h"
#include "framework/userwork.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "skin/windows/askwithcancel.h"

namespace {

// The values are passed to the tree as picture numbers, so their order must be that of the
// pictures which OnInitDialog adds to the tree.
enum Picture
{
    ClosedFolder,
    OpenFolder,
    FilmItem,
    SoundItem,
    PictureItem
};

const FileFilters LibraryFilter{{"Media library (*.mlb)", "*.mlb"}};

Picture PictureOf(const MediaLibraryRecord& entry)
{
    if (entry.isFolder) return ClosedFolder;
    const ItemKind kind = ClassifyMediaFile(entry.path);
    return kind == ItemKind::Audio ? SoundItem : kind == ItemKind::Picture ? PictureItem : FilmItem;
}

bool CopyUnlessStopped(const CString& from, const CString& to, const std::stop_token& stop)
{
    BOOL isCancelled = FALSE;
    // CopyFileExW looks at the flag while it copies, so a large copy ends early. The flag is
    // declared first because it must outlive the callback. If a stop was already requested, the
    // callback runs right here, before the copy begins.
    const std::stop_callback cancel(stop, [&] { isCancelled = TRUE; });
    return NoteFailedWrite(CopyFileExW(WidePath(from).c_str(), WidePath(to).c_str(), nullptr, nullptr,
                                       &isCancelled, 0)) &&
           !stop.stop_requested();
}

// The file may have been moved or copied together with the library. Returns the same path if another entry
// leads to the file that was found, because that only has the same name then.
CString PresentPath(const CString& path, const MediaLibrary& library, MovedFiles& files)
{
    const CString present = files.Find(path), name = GetFileNameOfPath(path);
    // Suppose a\clip.avi and b\clip.avi are both listed, and the search finds the same clip.avi
    // for both. It can't belong to both, so each keeps its stored path. Entries with the very same
    // path don't count as others. The names are compared first, which avoids a search for most
    // unrelated entries.
    const bool isOther =
        present != path && std::ranges::any_of(library.entries, [&](const MediaLibraryRecord& entry) {
            return entry.path != path && GetFileNameOfPath(entry.path) == name &&
                   files.Find(entry.path) == present;
        });
    return isOther ? path : present;
}

CString NotSavedText()
{
    return "The media library could not be saved:\n" + MediaLibraryPanel::LibraryPath() + TakeWriteFault();
}

} // namespace

// After Cancel, several may wait for the disk. An older one must not replace the file of a newer one.
struct MediaLibraryPanel::Savings
{
    bool Write(int number, const CString& path, const CString& bytes)
    {
        const std::lock_guard guard(lock);
        // If saving 4 was written while 3 was still waiting, 3 does nothing. It reports success,
        // because the newer file already contains its change. A failed write leaves the number as
        // it was, so an older saving may still write.
        if (number < written) return true;
        if (!ReplaceWholeFile(path, bytes)) return false;
        written = number;
        return true;
    }

    int begun = 0; // only for the window's thread

private:
    std::mutex lock;
    int written = 0;
};

MediaLibraryPanel::MediaLibraryPanel(PageHost& host)
    : TaskPage(IDD_MEDIA_LIBRARY, host, "Media library"), savings(std::make_shared<Savings>())
{
    MenuButton(IDR_LIBRARY_MENU, IDS_TIP_LIBRARY_MENU, IDB_LIBRARY_MENU);
    MenuButton(IDR_LIBRARY_ITEM_MENU, IDS_TIP_ITEM_MENU);
    Tool(ID_IMPORT_MEDIA, IDB_IMPORT, "Import");
    Tool(ID_ADD_TO_TIMELINE, IDB_ADD_TO_TIMELINE, "Add to timeline");
    Tool(ID_PREVIEW, IDB_PREVIEW, "Preview");

    OnCommand(ID_NEW_LIBRARY_FOLDER, &MediaLibraryPanel::NewFolder);
    OnCommand(ID_IMPORT_MEDIA, &MediaLibraryPanel::ImportMedia);
    for (const int id : {ID_RENAME_LIBRARY_ITEM, ID_RENAME_LIBRARY_FOLDER})
        OnCommand(id, &MediaLibraryPanel::RenameEntry);
    for (const int id : {ID_REMOVE_FROM_LIBRARY, ID_REMOVE_LIBRARY_FOLDER})
        OnCommand(id, &MediaLibraryPanel::RemoveEntry);
    OnCommand(ID_EXPORT_LIBRARY, &MediaLibraryPanel::ExportLibrary);
    OnCommand(ID_IMPORT_LIBRARY, &MediaLibraryPanel::ImportLibrary);
    OnCommand(ID_ADD_TO_TIMELINE, &MediaLibraryPanel::AddToTimeline);
    OnCommand(ID_PREVIEW, &MediaLibraryPanel::PreviewSelected);
    OnCommand(ID_PROPERTIES, &MediaLibraryPanel::ShowProperties);
    OnCommand(ID_EXPORT_LIBRARY_ITEM, &MediaLibraryPanel::ExportItem);
    OnMessage(UWM_MEDIA_LIBRARY_CHANGED, &MediaLibraryPanel::OnLibraryChanged);
    OnMessage(WM_SHOWWINDOW, &MediaLibraryPanel::OnShowWindow);
}

CString MediaLibraryPanel::LibraryPath()
{
    return Places().writableFolder + "\\Medias.mlb";
}

bool MediaLibraryPanel::OnInitDialog()
{
    frame.CreateControl(IDC_LIBRARY_TREE, *this, ContentRect());
    for (const ImagePtr& picture : pictures) frame.tree.images.push_back(picture.get());
    frame.tree.InsertColumn(0, LoadText(IDS_COLUMN_NAME), 0, Scale(350));
    frame.tree.InsertColumn(1, LoadText(IDS_COLUMN_TYPE), 0, Scale(200));
    TaskPage::OnInitDialog();
    // After Cancel the library is empty in memory although a file may exist. The flag makes Change
    // load that file before the first edit, instead of replacing it with a nearly empty one.
    if (!LoadLibraryFile()) isUnread = true;
    FillTree(-1);
    return false;
}

bool MediaLibraryPanel::IsLive(int command) const
{
    // With nothing selected, both are false and both groups of commands stay live. The handlers
    // that need an entry then check the selection themselves with RequireSelection.
    const bool isFolder = SelectedFolder() >= 0, isItem = !isFolder && SelectedEntry() >= 0;
    switch (command) {
    case ID_REMOVE_LIBRARY_FOLDER:
    case ID_RENAME_LIBRARY_FOLDER:
        return !isItem;
    case ID_ADD_TO_TIMELINE:
    case ID_PREVIEW:
    case ID_REMOVE_FROM_LIBRARY:
    case ID_EXPORT_LIBRARY_ITEM:
    case ID_RENAME_LIBRARY_ITEM:
    case ID_PROPERTIES:
        return !isFolder;
    }
    return HasCommand(command);
}

bool MediaLibraryPanel::PreTranslateMessage(MSG& message)
{
    if (message.hwnd != frame.tree) return false;
    const bool isItem = SelectedEntry() >= 0 && SelectedFolder() < 0;
    switch (message.message) {
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN: {
        // A click outside the entries removes the selection, and new folders go to the top level.
        TVHITTESTINFO hit{CPoint::FromMessage(message.lParam)};
        if (frame.tree.Send(TVM_HITTEST, 0, LPARAM(&hit))) return false;
        frame.tree.Send(TVM_SELECTITEM, TVGN_CARET, 0);
        return true;
    }
    case WM_RBUTTONUP:
        ShowMenu(isItem ? IDR_LIBRARY_ITEM_MENU : IDR_LIBRARY_MENU, message.pt);
        return true;
    case WM_LBUTTONDBLCLK:
        // A click on the picture of a folder opens it, but another entry may be selected.
        if (!isItem || frame.tree.clickedItem != frame.tree.Selected()) return false;
        AddToTimeline();
        return true;
    case WM_KEYDOWN:
        if (message.wParam == VK_DELETE) {
            // Holding the key down sends repeated messages, which are swallowed so that one press
            // removes no more than one entry.
            if (!(HIWORD(message.lParam) & KF_REPEAT) && ConfirmRemoval()) RemoveEntry();
            return true;
        }
    }
    return false;
}

MediaLibraryPanel::LibraryFile MediaLibraryPanel::ReadLibraryFile(const CString& path)
{
    const std::optional<CString> bytes = ReadWholeFile(path);
    // A missing file isn't an error: it leads to a new library with the three default folders.
    // Only a file that exists but can't be read sets the flag, which keeps Change from writing
    // over it.
    LibraryFile file{.isUnread = !bytes && FileExists(path)};
    if (file.library.Append(bytes.value_or("")) > 0) return file;
    // There are bytes but no usable record. The file is moved aside before a new library is
    // started; if that fails, it still lies in the library's place, so it is treated as unread and
    // the message below replaces this one. An empty file gets the default folders without a
    // message.
    if (bytes && !bytes->empty()) {
        const CString aside = PutDamagedAside(path);
        file.isUnread = aside.empty();
        file.error =
            "The media library was damaged, so a new one was started. The old file is kept:\n" + aside;
    }
    if (file.isUnread)
        file.error = "The media library could not be read:\n" + path;
    else
        for (const int name : {IDS_VIDEO, IDS_AUDIO, IDS_IMAGE}) file.library.AddFolder(LoadText(name));
    return file;
}

bool MediaLibraryPanel::LoadLibraryFile()
{
    std::optional<LibraryFile> file =
        AskWithCancel("Loading ...", [path = LibraryPath()] { return ReadLibraryFile(path); });
    // Cancel leaves the library and the flag as they were. The result true only means that the
    // reading ended: isUnread may still be set afterwards, so callers have to look at it too.
    if (!file) return false;
    library = std::move(file->library);
    isUnread = file->isUnread;
    loadError = std::move(file->error);
    return true;
}

LRESULT MediaLibraryPanel::OnShowWindow(WPARAM shown, LPARAM)
{
    // The text is taken out before it is posted, so it appears once. Posting lets the window
    // finish its handling of the message before the box opens.
    if (shown && !loadError.empty()) Post([text = std::exchange(loadError, {})] { AfxMessageBox(text); });
    return 0;
}

void MediaLibraryPanel::FillTree(int selected)
{
    TreeListCtrl& tree = frame.tree;
    std::set<CString> open;
    // The tree items are about to be deleted, so the open folders are remembered by record id,
    // which outlasts the refill. Ids of entries that are gone are skipped later, as is the empty
    // id of the top level.
    for (const auto& [id, item] : items)
        if (tree.Send(TVM_GETITEMSTATE, WPARAM(item), TVIS_EXPANDED) & TVIS_EXPANDED) open.insert(id);
    if (selected >= 0) open.insert(library.entries[selected].folderId);
    tree.DeleteAllItems();
    items.clear();
    for (const MediaLibraryRecord& entry : library.entries) {
        // Relies on each entry coming after its folder; otherwise the folder's item wouldn't exist
        // yet.
        const HTREEITEM folder = entry.folderId.empty() ? TVI_ROOT : items[entry.folderId];
        const HTREEITEM item = items[entry.id] = tree.InsertItem(entry.name, PictureOf(entry), folder);
        if (!entry.isFolder) tree.SetItemText(item, 1, MediaTypeName(entry.path));
    }
    // Folders are opened only now, when their entries are in the tree. All new items start closed,
    // so toggling opens them.
    for (const CString& id : open)
        if (const auto folder = items.find(id); folder != items.end()) tree.ToggleItem(folder->second);
    if (selected >= 0) tree.Send(TVM_SELECTITEM, TVGN_CARET, LPARAM(items[library.entries[selected].id]));
}

// The edit gets a copy of the library and returns the index to select in it, or -1. It runs once,
// before the saving starts, so it may use references to the caller's variables. An unread library
// is always empty, so an index that a caller took from the selection can't be outdated by the
// loading here.
void MediaLibraryPanel::Change(const std::function<int(MediaLibrary&)>& edit)
{
    if (isUnread && !LoadLibraryFile()) return;
    MediaLibrary changed = library;
    int selected = edit(changed);
    // Another program may hold the file for a while. After Cancel, the saving continues alone, and the user
    // is told later if it fails.
    const auto save = [=, this, savings = savings, number = ++savings->begun, path = LibraryPath(),
                       bytes = changed.Store(), post = Poster()](const std::stop_token& stop) {
        const bool isSaved = savings->Write(number, path, bytes);
        // Without Cancel, the result is still awaited below and the failure is reported there.
        // After Cancel, the text is kept in loadError, and if the page can't show it now,
        // OnShowWindow does so the next time the page appears.
        if (!isSaved && stop.stop_requested())
            post([this, text = NotSavedText()] {
                loadError = text;
                if (IsWindowVisible(*this) && MayShowDialog(*this)) OnShowWindow(true, 0);
            });
        return isSaved;
    };
    // A library that is still unread is never written, and counts as not saved.
    const std::optional<bool> isSaved = isUnread ? false : AskWithCancel("Saving ...", save);
    // An empty result differs from false too, so a cancelled saving keeps the change in memory.
    // Should its write fail later, the next change saves it as well, since each saving holds the
    // whole library. Only a reported failure drops the edit and returns to the old selection.
    if (isSaved != false) {
        library = std::move(changed);
    } else {
        selected = SelectedEntry();
        AfxMessageBox(NotSavedText());
    }
    FillTree(selected);
}

int MediaLibraryPanel::SelectedEntry() const
{
    const HTREEITEM selected = frame.tree.Selected();
    const auto found = std::ranges::find_if(library.entries, [&](const MediaLibraryRecord& entry) {
        const auto item = items.find(entry.id);
        return item != items.end() && item->second == selected;
    });
    return found == library.entries.end() ? -1 : int(found - library.entries.begin());
}

int MediaLibraryPanel::SelectedFolder() const
{
    const int entry = SelectedEntry();
    return entry >= 0 && library.entries[entry].isFolder ? entry : -1;
}

CString MediaLibraryPanel::GetSelectedItemPath() const
{
    if (!RequireSelection(SelectedFolder() >= 0 ? -1 : SelectedEntry(), library.entries.size())) return {};
    const CString& path = library.entries[SelectedEntry()].path;
    // The search gets its own copies of the path and the library, because it may still run after
    // Cancel, when the user can already change the library. Files are looked for relative to the
    // folder of the library file.
    const std::optional<CString> found = AskWithCancel("Loading ...", [path, stored = library] {
        MovedFiles files(GetFolderOfPath(LibraryPath()));
        const CString present = PresentPath(path, stored, files);
        return FileExists(present) ? present : "";
    });
    if (found && found->empty()) AfxMessageBox(LoadText(IDS_FILE_MISSING) + "\n" + path);
    // Empty after Cancel as well as for a missing file, so callers just stop; the message for a
    // missing file was already shown.
    return found.value_or("");
}

// Changes.

void MediaLibraryPanel::NewFolder()
{
    Change([this](MediaLibrary& changed) {
        return changed.AddFolder(LoadText(IDS_UNTITLED), SelectedFolder());
    });
}

// Without a folder, the files are added to the first one. The folder is selected afterwards, so that further
// files can be imported.
void MediaLibraryPanel::AddMediaItems(const CStringArray& paths, int folder)
{
    CString refused;
    Change([&](MediaLibrary& changed) {
        if (folder < 0 && !changed.entries.empty() && changed.entries[0].isFolder) folder = 0;
        int added = -1;
        for (const CString& path : paths) {
            const CString stored = StorablePath(path);
            if (stored.size() > MediaLibrary::LongestText)
                refused += "\n" + path;
            else
                added = changed.AddMediaItem(stored, folder);
        }
        return folder < 0 ? added : folder;
    });
    // The tree was refilled, so the item is looked up again. This expands instead of toggling,
    // because the folder may already be open.
    if (const int selected = SelectedFolder(); selected >= 0)
        frame.tree.Expand(items[library.entries[selected].id], TVE_EXPAND);
    if (!refused.empty())
        AfxMessageBox("The path is too long for the media library. Move the file to a folder with a shorter "
                      "one:" +
                      refused);
}

void MediaLibraryPanel::ImportMedia()
{
    const int folder = SelectedFolder();
    if (folder < 0) {
        AfxMessageBox(LoadText(IDS_SELECT_AN_ITEM) + "\nChoose the folder for the new files first.");
        return;
    }
    if (const CStringArray paths = ChooseLibraryFiles(GetAncestor(*this, GA_ROOT)); !paths.empty())
        AddMediaItems(paths, folder);
}

LRESULT MediaLibraryPanel::OnLibraryChanged(WPARAM, LPARAM payload)
{
    // The path is copied out of the payload at once. The result tells the sender whether there was
    // anything to add.
    if (payload) AddMediaItems({reinterpret_cast<const MediaDropPayload*>(payload)->path}, SelectedFolder());
    return payload != 0;
}

void MediaLibraryPanel::RenameEntry()
{
    const int entry = SelectedEntry();
    if (!RequireSelection(entry, library.entries.size())) return;
    // Insert shortens only the names of new entries, so for a new name the limit is given to the
    // dialog.
    RenameDialog dialog(*this, library.entries[entry].name, MediaLibrary::LongestText);
    if (dialog.DoModal() != IDOK) return;
    Change([&](MediaLibrary& changed) {
        changed.entries[entry].name = dialog.newName;
        return entry;
    });
}

// After a clip was added to the timeline, it is highlighted there, but the keys still belong to this page.
bool MediaLibraryPanel::ConfirmRemoval() const
{
    const int entry = SelectedEntry();
    // Without a selection, or with a folder that still has entries, there is nothing to confirm:
    // RemoveEntry refuses these itself, and a question before that would be misleading. "No" is
    // the default button, so pressing Enter by habit removes nothing.
    return entry < 0 || library.HasEntriesIn(entry) ||
           AfxMessageBox("Remove \"" + library.entries[entry].name +
                             "\" from the media library?\nThe timeline and the file itself don't change.",
                         MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

void MediaLibraryPanel::RemoveEntry()
{
    const int entry = SelectedEntry();
    if (!RequireSelection(entry, library.entries.size())) return;
    // Remove erases a single record. The entries of a folder would keep the id of a folder that no
    // longer exists, and FillTree couldn't place them.
    if (library.HasEntriesIn(entry)) {
        AfxMessageBox(IDS_EMPTY_FOLDER_FIRST);
        return;
    }
    Change([entry](MediaLibrary& changed) { return changed.Remove(entry); });
}

void MediaLibraryPanel::ImportLibrary()
{
    const CString path = ChooseOpenFile(GetAncestor(*this, GA_ROOT), LibraryFilter);
    if (path.empty()) return;
    // Looking for the files of a library can contact the computers that its paths name. For a
    // downloaded library, those paths are therefore collected first, without searching, and the
    // user's consent is needed before the second reading looks for any file. For other files the
    // list stays empty.
    const std::optional<CStringArray> elsewhere = AskWithCancel("Loading ...", [=] {
        CStringArray found;
        MediaLibrary read;
        if (IsDownloaded(path)) read.Append(ReadWholeFile(path).value_or(""));
        for (const MediaLibraryRecord& entry : read.entries)
            if (IsOnOtherComputer(entry.path, GetFolderOfPath(path))) found.push_back(entry.path);
        return found;
    });
    if (!elsewhere || !MayContactOthers(*elsewhere)) return;
    const std::optional<MediaLibrary> imported = AskWithCancel("Loading ...", [=] {
        MediaLibrary read;
        read.Append(ReadWholeFile(path).value_or(""));
        MovedFiles files(GetFolderOfPath(path));
        // The loop replaces paths one after the other, but PresentPath has to compare with the
        // paths as they were stored, so it gets an unchanged copy. A found path that is too long
        // for a record is dropped in favour of the stored one.
        const MediaLibrary stored = read;
        for (MediaLibraryRecord& entry : read.entries)
            if (const CString present = StorablePath(PresentPath(entry.path, stored, files));
                present.size() <= MediaLibrary::LongestText)
                entry.path = present;
        return read;
    });
    if (!imported) return;
    if (imported->entries.empty()) {
        AfxMessageBox("This file holds no media library:\n" + path);
        return;
    }
    Change([&](MediaLibrary& changed) {
        // Goes through the stored form because Append resolves ids that are already used and
        // adjusts the folder ids to match. Importing the same library twice thus gives separate
        // folders.
        changed.Append(imported->Store());
        return -1;
    });
}

void MediaLibraryPanel::ExportLibrary()
{
    const CString path = ChooseSaveFile(GetAncestor(*this, GA_ROOT), LibraryFilter);
    if (path.empty()) return;
    // The library in memory is empty then, and exporting it would look like a successful backup.
    if (isUnread) {
        AfxMessageBox(LoadText(IDS_IT_FAILED) + "\n" + LoadText(IDS_LIBRARY_UNREADABLE));
        return;
    }
    const std::optional<bool> isWritten = WriteUnlessCancelled(path, library.Store());
    if (isWritten == true) AfxMessageBox(IDS_IT_IS_OK);
    if (isWritten == false)
        AfxMessageBox(LoadText(IDS_IT_FAILED) + "\n" + LoadText(IDS_FILE_NOT_WRITTEN) + "\n" + path +
                      TakeWriteFault());
}

// The selected file.

void MediaLibraryPanel::AddToTimeline()
{
    if (const CString path = GetSelectedItemPath(); !path.empty()) project.DropMedia(path);
}

void MediaLibraryPanel::PreviewSelected()
{
    if (const CString path = GetSelectedItemPath(); !path.empty()) host.PreviewMedia(path);
}

void MediaLibraryPanel::ShowProperties()
{
    if (const CString path = GetSelectedItemPath(); !path.empty()) ShowMediaProperties(*this, path);
}

void MediaLibraryPanel::ExportItem()
{
    const CString path = GetSelectedItemPath();
    if (path.empty()) return;
    CString extension = GetFileExtension(path);
    // Changes only the letters A to Z, so "MP4" becomes "mp4" whatever the locale, and other bytes
    // stay as they are.
    for (char& c : extension) c = char(c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c);
    const HWND editor = GetAncestor(*this, GA_ROOT);
    const CString target = ChooseSaveFileWithExt(editor, {{"All files (*.*)", "*.*"}}, extension);
    if (target.empty()) return;
    const std::optional<CString> fault = AskWithCancel("Saving ...", [=](const std::stop_token& stop) {
        // The copy goes to a draft and reaches the target's name only through Keep, so a failed or
        // stopped copy isn't kept as the target.
        FileDraft draft(target);
        if (CopyUnlessStopped(path, draft.Path(), stop) && draft.Keep()) return CString();
        const CString ofTarget = TakeWriteFault();
        // The copy can fail on either side. If the source is readable, the target is blamed,
        // together with the noted write fault; otherwise the message names the source.
        return IsReadableNow(path) ? LoadText(IDS_FILE_NOT_WRITTEN) + "\n" + target + ofTarget
                                   : LoadText(IDS_FILE_NOT_READABLE_NOW) + "\n" + path;
    });
    // Success gives an empty text and Cancel gives no value; neither shows a message.
    if (!fault.value_or("").empty()) AfxMessageBox(LoadText(IDS_IT_FAILED) + "\n" + *fault);
}
