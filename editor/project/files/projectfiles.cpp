#include "editor/project/files/projectfiles.h"

#include <functional>
#include <set>

#include "common/drawing/pictureheader.h"
#include "common/files/downloaded.h"
#include "common/files/fileaccess.h"
#include "common/files/folders.h"
#include "common/files/movedfolder.h"
#include "common/files/paths.h"
#include "common/text/strings.h"
#include "editor/effects/pixels/filestamp.h"
#include "editor/project/content/sourcefiles.h"
#include "editor/project/files/companionfiles.h"
#include "editor/project/files/sourcemark.h"
#include "editor/project/mediaimport.h"
#include "editor/project/resource.h"
#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/memoryshare.h"
#include "framework/resources.h"
#include "framework/wide.h"
#include "framework/writefault.h"

namespace {

template<class Use>
void ForEachPath(ProjectContent& content, std::vector<ClipboxRecord>& clipBox, Use use)
{
    ForEachSource(content, [&](CString& path, auto...) { use(path); });
    for (ClipboxRecord& record : clipBox) use(record.path);
}

// Reads the mark of each file only once.
class PresentMarks
{
public:
    const SourceMark& Of(const CString& path, const SourceMark& known)
    {
        const auto [mark, isNew] = marks.try_emplace(path);
        if (isNew) mark->second = ReadSourceMark(path, known);
        return mark->second;
    }
    bool AreSame(const CString& path, const CString& other)
    {
        const SourceMark& mark = Of(path, {});
        return mark.bytes && Of(other, mark) == mark;
    }
    // Some files can't be read, for example those that are only in a cloud folder.
    bool AreCertainlyDifferent(const CString& path, const CString& other)
    {
        return GetFileSizeByName(path) != GetFileSizeByName(other) ||
               (Of(path, {}).bytes && Of(other, {}).bytes && !AreSame(path, other));
    }

private:
    std::map<CString, SourceMark> marks;
};

bool IsInFolder(const CString& path, const CString& folder)
{
    return PathAfterMove(path, folder, "") != path;
}

// Returns whether the project shall use `found` and no longer `path`. Users replace the files in the folder
// of a copied project. Elsewhere, a file with the same name may belong to other projects.
bool TakesPlaceOf(const CString& path, const CString& found, const CString& folder, PresentMarks& present)
{
    return IsInFolder(found, folder) || !FileExists(path) || present.AreSame(path, found);
}

// Changes the paths of files that were moved or copied together with the project. Unless the user wants to
// keep the unclear ones, lists in the report what may be other files. Returns whether a path has changed.
//
// If `ownFolder` is empty, files that still exist are only replaced by the same ones.
bool FindMovedSources(ProjectContent& content, std::vector<ClipboxRecord>& clipBox, MovedFiles files,
                      PresentMarks& present, const CString& ownFolder, UnclearPaths unclear,
                      OpenReport& report)
{
    std::map<CString, std::vector<SourceMark>> known;
    for (const Track& track : content.sequence.tracks)
        for (const TimelineItem& item : track.items)
            if (item.sourceMark.bytes) known[item.sourcePath].push_back(item.sourceMark);
    bool hasChanged = false;
    ForEachPath(content, clipBox, [&](CString& path) {
        const auto marks = known.find(path);
        const auto isRight = [&](const CString& file) {
            return std::ranges::count(marks->second, present.Of(file, marks->second.front())) > 0;
        };
        const CString full = PathWithLongNames(path),
                      found = marks == known.end() ? files.Find(full) : files.Find(full, isRight),
                      stored = StorablePath(found);
        if (found == full) return;
        const bool isMissing = files.IsUnclear(full);
        if (stored.size() > TimelineItem::LongestPath) {
            if (isMissing || FileExists(path)) return;
            if (!std::ranges::count(report.longPaths, found)) report.longPaths.push_back(found);
            report.oldPaths.insert(path);
            return;
        }
        const bool isKnown = marks != known.end() && isRight(found); // It is the one that was added.
        if (isMissing || !(isKnown || TakesPlaceOf(path, found, ownFolder, present))) {
            // The user may have copied a whole course and replaced some films, or moved only the project.
            if (!isMissing && (ownFolder.empty() || !present.AreCertainlyDifferent(path, found))) return;
            if (unclear == UnclearPaths::Keep) return;
            CStringArray& listed = isMissing ? report.unclearSources : report.otherSources;
            if (!std::ranges::count(listed, found)) listed.push_back(found);
        }
        path = stored;
        hasChanged = true;
    });
    return hasChanged;
}

// Another folder may have the name of the project, too, such as one that only has its films.
bool HasProject(const CString& folder, const CString& name)
{
    return FileExists(folder + "\\" + name + ".umproj");
}

// The user may have opened a copy of the project before its films were copied, too. It then still leads to
// the originals. Returns whether a path has changed.
bool FindLateCopies(ProjectContent& content, std::vector<ClipboxRecord>& clipBox, const ProjectFiles& files,
                    PresentMarks& present)
{
    bool hasChanged = false;
    ForEachPath(content, clipBox, [&](CString& path) {
        const CString full = PathWithLongNames(path);
        if (IsInFolder(full, files.Folder())) return;
        for (CString folder = GetFolderOfPath(full); folder.find('\\') != CString::npos;
             folder = GetFolderOfPath(folder)) {
            if (_stricmp(GetFileNameOfPath(folder).c_str(), files.Name().c_str())) continue;
            const CString copy = StorablePath(PathAfterMove(full, folder, files.Folder()));
            if (copy.size() > TimelineItem::LongestPath || !FileExists(copy) ||
                !present.AreSame(path, copy) || !HasProject(folder, files.Name()))
                continue;
            path = copy;
            hasChanged = true;
            return;
        }
    });
    return hasChanged;
}

// Older projects don't know in which folder they were saved. But usually, it had the name of the project.
// Returns 0 if no file was in such a folder, or if there are several.
uint32_t GuessFormerFolder(ProjectContent& content, std::vector<ClipboxRecord>& clipBox,
                           const ProjectFiles& files)
{
    std::map<uint32_t, CString> found;
    ForEachPath(content, clipBox, [&](const CString& path) {
        for (CString folder = GetFolderOfPath(path), above; folder.size() > 3; folder = above) {
            if (!_stricmp(GetFileNameOfPath(folder).c_str(), files.Name().c_str()))
                found.try_emplace(HashOfFolder(folder), folder);
            above = GetFolderOfPath(folder);
            if (above == folder) break;
        }
    });
    std::erase_if(found, [&](const auto& folder) {
        return IsFolder(folder.second) && !HasProject(folder.second, files.Name());
    });
    return found.size() == 1 && !found.contains(HashOfFolder(files.Folder())) ? found.begin()->first : 0;
}

// `seen` contains those of which the user is told something else.
CStringArray MissingSources(const ProjectContent& content, std::set<CString> seen)
{
    CStringArray missing;
    for (const SourceFile& file : SourceFilesOf(content))
        if (seen.insert(file.path).second && !FileExists(file.path)) missing.push_back(file.path);
    return missing;
}

// Reads only the beginning of the file, because older projects may have many photos without a size.
VideoStreamInfo SizeOfPicture(const CString& path)
{
    constexpr size_t longestHeader = 1 << 18;
    const CHandle file = OpenFileHandle(
        path, GENERIC_READ, FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, OPEN_EXISTING);
    CString beginning(longestHeader, '\0');
    beginning.resize(file ? ReadBytes(file, beginning.data(), beginning.size()).value_or(0) : 0);
    const auto header = ReadPictureHeader(beginning);
    if (!header) return {};
    return {.width = int32_t(header->UprightWidth()), .height = int32_t(header->UprightHeight())};
}

// Lists the sources that another file has replaced. The clips then remember the present files, so that the
// user is told only once.
void FindReplacedSources(ProjectContent& content, PresentMarks& present, OpenReport& report)
{
    ReplacedSources replaced;
    for (Track& track : content.sequence.tracks)
        for (TimelineItem& item : track.items) {
            const SourceMark& now = present.Of(item.sourcePath, item.sourceMark);
            if (!now.bytes || item.sourceMark == now) continue;
            const bool isUnclear = std::ranges::count(report.unclearSources, item.sourcePath) ||
                                   std::ranges::count(report.otherSources, item.sourcePath); // the user knows
            if (!item.sourceMark.bytes) {
                if (isUnclear) continue;
                item.sourceMark = now;
                // It must not be distorted if another file replaces it.
                if (item.itemKind == ItemKind::Picture && !item.videoInfo.width)
                    item.videoInfo = SizeOfPicture(item.sourcePath);
            } else if (!replaced.contains(item.sourcePath)) {
                replaced[item.sourcePath] = {now, BuildItemsFromMedia(item.sourcePath)};
            }
        }
    report.Compare(content.sequence, replaced);
    TakeReplacedSources(content, replaced);
}

// Returns the new path of a folder if it, or one above it, was renamed or moved.
CString FindMoved(const CString& folder, const DiskPlace& place)
{
    CString gone = folder, above = GetFolderOfPath(gone);
    while (!IsFolder(above)) {
        gone = std::exchange(above, GetFolderOfPath(above));
        if (above.size() < 2 || above == gone) return {}; // The drive or the server is gone.
    }
    for (const CString& name : ListSubfolders(above))
        if (const CString renamed = above + "\\" + name + folder.substr(gone.size());
            FindDiskPlace(renamed) == place)
            return renamed;
    return PathOf(place, above); // Servers may only know names.
}

bool MakeFolder(const CString& folder)
{
    if (IsFolder(folder)) return true;
    const CString parent = GetFolderOfPath(folder);
    if (parent == folder || !MakeFolder(parent)) return false;
    // Another thread may have created it in the meantime.
    return CreateDirectoryW(WidePath(folder).c_str(), nullptr) ||
           (GetLastError() == ERROR_ALREADY_EXISTS && IsFolder(folder));
}

// Writes to the disk before the old file is deleted, so that a power failure can't destroy both.
bool WriteThrough(const CString& path, std::string_view bytes)
{
    const CHandle file = OpenFileHandle(path, GENERIC_WRITE, 0, CREATE_ALWAYS);
    return NoteFailedWrite(bool(file)) && WriteBytes(file, bytes.data(), bytes.size()) == bytes.size() &&
           NoteFailedWrite(FlushToDisk(file));
}

// Uses short names, because those of the files may already have the maximum length.
CString NewFile(const CString& folder, size_t index)
{
    return folder + Format("\\~%d.new", int(index));
}

// The journal exists while the new files replace the old ones. Each line contains a name.
CString JournalOf(const CString& folder)
{
    return folder + "\\~saving.lst";
}

bool IsProjectFileName(const CString& name)
{
    const CString extension = GetFileExtension(name);
    const auto is = [&](const char* known) { return !_stricmp(known, extension.c_str()); };
    return name.find_first_of("\\/:") == CString::npos &&
           (is(".umproj") || is(ClipBoxExtension) ||
            std::ranges::any_of(CompanionFormats(), is, &CompanionFormat::extension));
}

// If the program was ended while it replaced the files, returns the new file for each old path. Otherwise,
// the project would be a mixture of old and new files.
std::map<CString, CString> PendingFiles(const CString& folder)
{
    const CStringArray names = SplitString(ReadWholeFile(JournalOf(folder)).value_or(""), "\n");
    std::map<CString, CString> pending;
    for (size_t i = 0; i < names.size(); ++i)
        if (IsProjectFileName(names[i]) && FileExists(NewFile(folder, i)))
            pending[folder + "\\" + names[i]] = NewFile(folder, i);
    return pending;
}

bool FinishBrokenSave(const CString& folder)
{
    if (!FileExists(JournalOf(folder))) return true;
    const auto replace = [](const auto& file) { return MoveOver(file.second, file.first, 0); };
    return std::ranges::all_of(PendingFiles(folder), replace) &&
           NoteFailedWrite(DeleteFileW(WidePath(JournalOf(folder)).c_str()));
}

// Another computer may save into the same folder. This file exists while one of them does.
CHandle LockFolder(const CString& folder)
{
    return OpenFileHandle(folder + "\\~saving.lock", GENERIC_WRITE | DELETE, 0, OPEN_ALWAYS,
                          FILE_FLAG_DELETE_ON_CLOSE | FILE_ATTRIBUTE_TEMPORARY);
}

// The project file also stores it, so it must never change.
size_t HashOf(std::string_view bytes)
{
    uint64_t hash = bytes.size(), word = 0;
    for (; !bytes.empty(); bytes.remove_prefix(std::min(bytes.size(), sizeof word))) {
        word = 0;
        memcpy(&word, bytes.data(), std::min(bytes.size(), sizeof word));
        hash = (hash ^ word) * 0x9E3779B97F4A7C15;
        hash ^= hash >> 32;
    }
    return hash;
}

} // namespace

CString Listed(int heading, const CStringArray& paths)
{
    constexpr size_t MostLines = 8; // A message has no scroll bar, so the others only get their names.
    if (paths.empty()) return {};
    CString text = LoadText(heading);
    for (size_t i = 0; i < paths.size(); ++i)
        text += i < MostLines ? "\n" + paths[i] : (i > MostLines ? ", " : "\n") + GetFileNameOfPath(paths[i]);
    return text;
}

std::optional<CString> ReadProjectFile(const CString& path)
{
    return ReadWholeFile(path, MemoryShare::ForFiles);
}

CString Joined(const CStringArray& parts)
{
    CString text;
    for (const CString& part : parts)
        if (!part.empty()) text += (text.empty() ? "" : "\n\n") + part;
    return text;
}

CString OpenReport::Question() const
{
    return Joined({Listed(IDS_SOURCES_UNCLEAR, unclearSources), Listed(IDS_SOURCES_BESIDE, otherSources)});
}

CString OpenReport::Message() const
{
    const CString unread = Listed(opened ? IDS_COMPANIONS_NOT_READ : IDS_PROJECT_NOT_OPENED, unreadFiles);
    return Joined({unread, isMixed ? LoadText(IDS_PROJECT_MIXED) : CString(),
                   Listed(IDS_SOURCES_MISSING, missingSources), Listed(IDS_PATHS_TOO_LONG, longPaths),
                   // Another size of the frame moves what the user shall check next.
                   hasFormerSize ? LoadText(IDS_FORMER_SIZE) : CString(),
                   Listed(IDS_SOURCES_REPLACED, replacedSources), Listed(IDS_VOICE_IS_CUT, cutVoices),
                   Listed(IDS_FILMS_LONGER, longerFilms), Listed(IDS_FILMS_SHORTER, shorterFilms),
                   Listed(IDS_SOUNDS_NOT_IN_FILM, newSounds)});
}

void OpenReport::Compare(const Sequence& sequence, const ReplacedSources& replaced)
{
    replacedSources = SourcesToCheck(sequence, replaced);
    cutVoices = SourcesWithCutVoice(sequence, replaced);
    longerFilms = LongerFilms(sequence, replaced);
    shorterFilms = ShorterFilms(sequence, replaced);
    newSounds = SourcesWithNewSound(sequence, replaced);
    hasFormerSize = HasFormerSize(sequence, replaced);
    for (const auto& [path, source] : replaced) compared[path] = source.mark;
}

void MoveSources(ProjectContent& content, std::vector<ClipboxRecord>& clipBox, const CString& former,
                 const CString& folder)
{
    ForEachPath(content, clipBox, [&](CString& path) {
        const CString moved = PathAfterMove(path, former, folder);
        if (moved.size() <= TimelineItem::LongestPath) path = moved;
    });
}

void MoveSources(ProjectContent& content, std::vector<ClipboxRecord>& clipBox,
                 const std::map<CString, CString>& moved)
{
    ForEachPath(content, clipBox, [&](CString& path) {
        if (const auto found = moved.find(path); found != moved.end()) path = found->second;
    });
}

std::map<CString, CString> FindSourcesOf(const std::map<CString, CString>& companions, ProjectContent tracks,
                                         uint32_t formerFolder)
{
    for (Track& track : tracks.sequence.tracks) {
        track.items.clear();
        track.effectSet.entries.clear();
    }
    ProjectContent content{tracks.sequence};
    std::vector<ClipboxRecord> clipBox;
    CString folder;
    for (const auto& [file, bytes] : companions) {
        folder = GetFolderOfPath(file);
        for (const CompanionFormat& format : CompanionFormats())
            if (GetFileExtension(file) == format.extension) format.load(bytes, content);
        if (GetFileExtension(file) == ClipBoxExtension) clipBox = LoadClipBox(bytes).value_or(clipBox);
    }
    MovedFiles files(folder, formerFolder);
    PresentMarks marks;
    std::map<CString, CString> moved;
    ForEachPath(content, clipBox, [&](const CString& path) {
        const CString full = PathWithLongNames(path), found = files.Find(full), stored = StorablePath(found);
        if (found != full && !files.IsUnclear(full) && stored.size() <= TimelineItem::LongestPath &&
            TakesPlaceOf(path, found, folder, marks))
            moved[path] = stored;
    });
    return moved;
}

CString ProjectFiles::Name() const
{
    return GetFileTitleOfPath(path);
}

CString ProjectFiles::Folder() const
{
    return GetFolderOfPath(path);
}

CString ProjectFiles::CompanionPath(std::string_view extension) const
{
    return Folder() + "\\" + Name() + CString(extension);
}

CString ProjectFiles::PathForOtherVersion() const
{
    for (int number = 2;; ++number)
        if (const CString other = NumberedPath(path, number); !FileExists(other)) return other;
}

CStringArray ProjectFiles::PathsToOtherComputers()
{
    ProjectContent content;
    std::vector<ClipboxRecord> clipBox;
    CStringArray found;
    const bool isSent = IsDownloaded(path) || IsDownloaded(CompanionPath(ClipBoxExtension)) ||
                        std::ranges::any_of(CompanionFormats(), [&](const CompanionFormat& format) {
                            return IsDownloaded(CompanionPath(format.extension));
                        });
    if (!isSent || !ReadRecords(content, clipBox).opened) return found;
    const MovedFiles files(Folder(), hashes.folder);
    ForEachPath(content, clipBox, [&](const CString& source) {
        if (!IsOnOtherComputer(source, Folder()) || std::ranges::count(found, source)) return;
        const CString copy = files.FindCopy(source);
        // Read asks Windows for the long names.
        if (source.find('~') != CString::npos || !IsInFolder(copy, Folder()) ||
            StorablePath(copy).size() > TimelineItem::LongestPath)
            found.push_back(source);
    });
    return found;
}

OpenReport ProjectFiles::Read(ProjectContent& content, std::vector<ClipboxRecord>& clipBox,
                              UnclearPaths unclear)
{
    OpenReport report = ReadRecords(content, clipBox);
    if (!report.opened) return report;
    PresentMarks marks;
    const bool isOlder = !hashes.folder;
    const uint32_t former = isOlder ? GuessFormerFolder(content, clipBox, *this) : hashes.folder;
    const bool hasMovedSources = FindMovedSources(content, clipBox, MovedFiles(Folder(), former), marks,
                                                  isOlder ? "" : Folder(), unclear, report);
    const bool hasLateCopies = FindLateCopies(content, clipBox, *this, marks);
    hasNewPaths = (hasMovedSources || hasLateCopies) && !isIncomplete;
    report.missingSources = MissingSources(content, report.oldPaths);
    FindReplacedSources(content, marks, report);
    return report;
}

OpenReport ProjectFiles::ReadRecords(ProjectContent& content, std::vector<ClipboxRecord>& clipBox)
{
    const auto pending = PendingFiles(Folder());
    const auto newest = [&](const CString& file) {
        const auto found = std::ranges::find_if(
            pending, [&](auto& entry) { return !_stricmp(entry.first.c_str(), file.c_str()); });
        const auto bytes = found == pending.end() ? std::nullopt : ReadProjectFile(found->second);
        return bytes ? bytes : ReadProjectFile(file);
    };
    const auto bytes = newest(path);
    const bool hasAllTracks = bytes && LoadStructure(*bytes, content);
    if (!bytes || (!hasAllTracks && content.sequence.tracks.empty())) return {.unreadFiles = {path}};

    damaged.clear();
    if (!hasAllTracks) damaged.push_back(path);
    known = {{path, HashOf(*bytes)}};
    listedParts = ListedParts(*bytes);
    hashes = HashesIn(*bytes);
    missing.clear();
    place = FindDiskPlace(Folder());
    bool isHeld = false; // by another program
    const auto read = [&](const char* extension, auto load) {
        const CString file = CompanionPath(extension);
        const auto stored = newest(file);
        isHeld |= !stored && FileExists(file);
        if (stored) (*known)[file] = HashOf(*stored);
        if (stored ? !load(*stored) : FileExists(file)) damaged.push_back(file);
    };
    for (const CompanionFormat& format : CompanionFormats()) {
        read(format.extension, [&](std::string_view stored) {
            // The file still contains the effects of the other tracks.
            const bool hasPlaces = hasAllTracks || format.part != PartEffectSets;
            return format.load(stored, content) && hasPlaces;
        });
        const CString file = CompanionPath(format.extension);
        if (listedParts & format.part && !FileExists(file) && !(FilledPartsOf(content) & format.part))
            missing.push_back(file);
    }
    read(ClipBoxExtension, [&](std::string_view stored) {
        const auto records = LoadClipBox(stored);
        if (records) clipBox = *records;
        return records.has_value();
    });
    // The project file doesn't tell whether there was a clip box. If others are missing, the user has
    // probably renamed the project, and must know about this file, too.
    const CString clips = CompanionPath(ClipBoxExtension);
    const bool isRenamed = !missing.empty();
    if (!FileExists(clips)) missing.push_back(clips);
    CStringArray unread = isRenamed ? missing : CStringArray();
    unread.insert(unread.end(), damaged.begin(), damaged.end());
    const bool isMixed = unread.empty() && IsCertainlyMixed(FilledPartsOf(content));
    isIncomplete = isMixed || isRenamed || isHeld;
    return {.opened = true,
            .isMixed = isMixed,
            .unreadFiles = unread,
            .missingFiles = missing,
            .formerFolder = hashes.folder};
}

void ProjectFiles::TakeFile(const CString& file, std::string_view bytes)
{
    if (std::erase(missing, file) && known) (*known)[file] = HashOf(bytes);
}

// Returns whether the folder still exists, under any name.
bool ProjectFiles::FollowRenamedFolder()
{
    if (IsFolder(Folder())) return true;
    const CString old = Folder(), renamed = place ? FindMoved(old, *place) : "";
    if (renamed.empty()) return false;
    const auto move = [&](CString& file) { file = renamed + file.substr(old.size()); };
    move(path);
    for (CStringArray* files : {&damaged, &missing}) std::ranges::for_each(*files, move);
    for (auto& [file, hash] : std::exchange(*known, {})) (*known)[renamed + file.substr(old.size())] = hash;
    return true;
}

// A cloud folder copies each file for itself, and users restore single files. If a file is newer than the
// project file, or has records that this doesn't list, it may also come from an older version of this
// program, or was renamed after the project.
bool ProjectFiles::IsCertainlyMixed(unsigned filledParts) const
{
    if (!hashes.companions || filledParts & ~listedParts ||
        hashes.companions == HashOfCompanions(filledParts))
        return false;
    const uint64_t written = ReadFileStamp(path).written;
    return std::ranges::all_of(CompanionFormats(), [&](const CompanionFormat& format) {
        return ReadFileStamp(CompanionPath(format.extension)).written <= written;
    });
}

// Files without records don't count, because nobody misses them when only the others are copied.
uint32_t ProjectFiles::HashOfCompanions(unsigned filledParts, const std::vector<File>& written) const
{
    CString all;
    for (const CompanionFormat& format : CompanionFormats()) {
        const CString file = CompanionPath(format.extension);
        size_t hash = 0;
        if (filledParts & format.part) {
            const auto next = std::ranges::find(written, file, &File::path);
            if (next != written.end())
                hash = HashOf(next->bytes);
            else if (known && known->contains(file))
                hash = known->at(file);
        }
        all.append(reinterpret_cast<const char*>(&hash), sizeof hash);
    }
    return std::max<uint32_t>(uint32_t(HashOf(all)), 1);
}

// Returns whether another program holds or has changed the file. `isWritten` contains whether its records
// have changed, and is set to whether the file has to be written.
ProjectFiles::WriteResult ProjectFiles::CheckFile(const CString& file, bool isEmpty, bool& isWritten) const
{
    const bool isDamaged = std::ranges::count(damaged, file);
    const bool isUntaken = known && std::ranges::count(missing, file) && !known->contains(file);
    // An empty list needs no new file, but it must replace an existing one.
    if (isEmpty && (isDamaged || isUntaken || !FileExists(file))) {
        isWritten = false;
        return Written;
    }
    if (!known || isDamaged) return Written;
    const auto bytes = ReadProjectFile(file);
    const auto last = known->find(file);
    if (!bytes && FileExists(file)) {
        NoteWriteError(ERROR_SHARING_VIOLATION);
        return Failed;
    }
    if (!bytes) isWritten |= last != known->end();
    return !bytes || (last != known->end() && last->second == HashOf(*bytes)) ? Written : ChangedElsewhere;
}

ProjectFiles::WriteResult ProjectFiles::Write(const ProjectContent& content,
                                              const std::vector<ClipboxRecord>& clipBox, unsigned parts,
                                              const std::stop_token& stop)
{
    if (path.empty()) return Written;
    const bool isGone = known && !FollowRenamedFolder();
    if (parts == PartFolder) return Written;
    if (!NoteFailedWrite(MakeFolder(Folder()))) return Failed;
    const CHandle lock = LockFolder(Folder());
    if (!NoteFailedWrite(bool(lock)) || !FinishBrokenSave(Folder())) return Failed;
    const unsigned filled = FilledPartsOf(content);
    if (filled != listedParts) parts |= PartStructure;
    if (!known || !FileExists(path)) parts = AllParts | PartClipBox;
    // The paths in all files must belong to the same place of the project.
    ProjectHashes present{.folder = isIncomplete ? hashes.folder : HashOfFolder(Folder())};
    const bool hasMoved = hashes.folder != present.folder || hasNewPaths;

    std::vector<File> all;
    WriteResult result = Written;
    const auto add = [&](const CString& file, bool isWritten, bool isEmpty, const auto& store) {
        isWritten |= hasMoved && !std::ranges::count(damaged, file);
        if (result == Written) result = CheckFile(file, isEmpty, isWritten);
        if (result == Written && isWritten) all.push_back({file, store()});
    };
    for (const CompanionFormat& format : CompanionFormats())
        add(CompanionPath(format.extension), parts & format.part, !(filled & format.part),
            [&] { return format.store(content); });
    add(CompanionPath(ClipBoxExtension), parts & PartClipBox, clipBox.empty(),
        [&] { return StoreClipBox(clipBox); });
    if (!isIncomplete && damaged.empty()) present.companions = HashOfCompanions(filled, all);
    add(path, parts & PartStructure || present != hashes, false,
        [&] { return StoreStructure(content, present); });
    if (result != Written) return result;
    if (!ReplaceAll(all, stop)) return Failed;
    listedParts = filled;
    hasNewPaths = false;
    hashes = present;
    place = FindDiskPlace(Folder());
    return isGone ? WrittenAgain : Written;
}

bool ProjectFiles::ReplaceAll(const std::vector<File>& all, const std::stop_token& stop)
{
    const auto beside = [&](const File& file) { return NewFile(Folder(), &file - all.data()); };
    const auto write = [&](const File& file) {
        return NoteFailedWrite(!FileExists(file.path) || CanBeReplaced(file.path, 0)) &&
               WriteThrough(beside(file), file.bytes);
    };
    const auto putAside = [&](const File& file) { return PutAsideDamaged(file.path); };
    auto nowKnown = known.value_or(std::map<CString, size_t>());
    const auto replace = [&](const File& file) {
        // Virus scanners look at new files.
        const bool isReplaced = MoveOver(beside(file), file.path);
        if (isReplaced) nowKnown[file.path] = HashOf(file.bytes);
        return isReplaced;
    };
    CString names;
    for (const File& file : all) names += GetFileNameOfPath(file.path) + "\n";

    const bool isReady = std::ranges::all_of(all, write) && std::ranges::all_of(all, putAside) &&
                         (all.size() < 2 || ReplaceWholeFile(JournalOf(Folder()), names)) &&
                         !stop.stop_requested();
    const auto firstOld = isReady ? std::ranges::find_if_not(all, replace) : all.begin();
    const bool replaced = firstOld == all.end();
    if (replaced || firstOld == all.begin()) {
        if (all.size() >= 2) DeleteFileW(WidePath(JournalOf(Folder())).c_str());
        for (auto file = firstOld; file != all.end(); ++file) DeleteFileW(WidePath(beside(*file)).c_str());
    } else { // Only some were replaced. The next call completes this, or Read if the program ends before.
        for (const File& file : all) nowKnown[file.path] = HashOf(file.bytes);
    }
    if (replaced || known) known = std::move(nowKnown);
    return replaced;
}

bool ProjectFiles::PutAsideDamaged(const CString& file)
{
    if (std::ranges::count(damaged, file) && FileExists(file) && PutDamagedAside(file).empty()) return false;
    std::erase(damaged, file);
    return true;
}
