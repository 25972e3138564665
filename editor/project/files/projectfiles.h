// The files of a project: the ".umproj" file, and others with the same name and different extensions.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <stop_token>

#include "common/files/diskplace.h"
#include "editor/project/content/projectcontent.h"
#include "editor/project/files/clipboxrecord.h"
#include "editor/project/files/replacedsources.h"
#include "editor/project/files/structurefile.h"

// Returns a text with the paths below it, or an empty one if there are none.
CString Listed(int heading, const CStringArray& paths);
// Puts an empty line between the parts of a message. Leaves out those that are empty.
CString Joined(const CStringArray& parts);

struct OpenReport
{
    // Returns a message for the user, or an empty text if there was no problem.
    CString Message() const;
    // Returns the question whether to use the unclear and the other sources, or an empty text.
    CString Question() const;
    // Notes what the user must know about these files. Call it before TakeReplacedSources.
    void Compare(const Sequence& sequence, const ReplacedSources& replaced);

    bool opened = false;
    bool isMixed = false;         // its files are certainly from different versions
    CStringArray unreadFiles;     // missing, in use by other programs, or damaged
    CStringArray missingSources;  // what uses them is kept
    CStringArray longPaths;       // found, but too long for the files of a project
    std::set<CString> oldPaths;   // those that the project keeps instead of these
    CStringArray unclearSources;  // only their names are the same, so ask the user
    CStringArray otherSources;    // the same, but the former ones still exist
    CStringArray replacedSources; // see SourcesToCheck
    CStringArray cutVoices;       // see SourcesWithCutVoice
    CStringArray longerFilms;     // see LongerFilms
    CStringArray shorterFilms;    // see ShorterFilms
    CStringArray newSounds;       // recordings whose new sound isn't on the timeline
    bool hasFormerSize = false;   // see HasFormerSize
    CStringArray missingFiles;    // those that the user may have to rename, also an empty clip box
    uint32_t formerFolder = 0;    // see ProjectHashes
    // The files that Compare has got, by path. The user needn't be told about them again.
    std::map<CString, SourceMark> compared;
};

// What a project does if another file may have the place of a source: use that one, or keep the path, because
// the disk with the right file may not be connected, or only the project was moved.
enum class UnclearPaths
{
    Replace,
    Keep
};

// Reads a file of a project. Its size has no other limit than the memory, because Write has none either.
std::optional<CString> ReadProjectFile(const CString& path);

// Additional ProjectParts. The folder alone writes nothing, but follows a renamed one.
constexpr unsigned PartClipBox = 1 << 16, PartFolder = 1 << 17;

class ProjectFiles
{
public:
    // With an empty path, nothing is written.
    explicit ProjectFiles(CString path = {}) : path(std::move(path)) {}

    const CString& Path() const { return path; }
    CString Name() const; // without the folder and the extension
    CString Folder() const;
    CString CompanionPath(std::string_view extension) const;

    // Returns the paths that lead to other computers if a file of the project was downloaded. Read asks these
    // for the files, so the user must agree before.
    CStringArray PathsToOtherComputers();

    // If an additional file can't be read, its list is empty. The file is never overwritten: before its first
    // change, it is renamed with ".damaged" at the end.
    OpenReport Read(ProjectContent& content, std::vector<ClipboxRecord>& clipBox,
                    UnclearPaths unclear = UnclearPaths::Replace);

    enum WriteResult
    {
        Written,
        WrittenAgain,    // everything, because the folder had disappeared
        Failed,          // repeat it later
        ChangedElsewhere // another program or computer has changed the files, and nothing was written
    };
    // Writes all new files before the first one replaces an old file. If the program is killed after that, or
    // another program holds one of the files, Read finds the new files, and the next Write completes the
    // replacement. Missing files are written, too. The first call replaces a project that wasn't read. If the
    // user has renamed the folder, the path changes. A stop before the first replacement leaves the old
    // files.
    [[nodiscard]] WriteResult Write(const ProjectContent& content, const std::vector<ClipboxRecord>& clipBox,
                                    unsigned parts, const std::stop_token& stop = {});

    // If a file was missing when the project was opened, the user may later give it the right name again.
    // Call this function after the records of that file were added to the project. Until then, Write doesn't
    // replace the file, because its records would be lost.
    void TakeFile(const CString& file, std::string_view bytes);

    // Returns a path in the same folder for another version of the project, such as "Tour (2).umproj".
    CString PathForOtherVersion() const;

private:
    OpenReport ReadRecords(ProjectContent& content, std::vector<ClipboxRecord>& clipBox);
    struct File
    {
        CString path, bytes;
    };
    bool FollowRenamedFolder();
    WriteResult CheckFile(const CString& file, bool isEmpty, bool& isWritten) const;
    bool IsCertainlyMixed(unsigned filledParts) const;
    // `written` contains the files that are about to replace others.
    uint32_t HashOfCompanions(unsigned filledParts, const std::vector<File>& written = {}) const;
    bool PutAsideDamaged(const CString& file);
    bool ReplaceAll(const std::vector<File>& all, const std::stop_token& stop);

    CString path;
    std::optional<DiskPlace> place; // of the folder
    CStringArray damaged, missing;
    // The hash of each file when it was last read or written, to notice changes by others. Before that, there
    // is no list.
    std::optional<std::map<CString, size_t>> known;
    unsigned listedParts = 0; // in the project file
    ProjectHashes hashes;     // the same
    // Some files were not read, or are from another version, and may still be replaced or renamed. Until the
    // project is opened again, it remembers its former folder for their paths, and only writes what the user
    // has changed.
    bool isIncomplete = false;
    bool hasNewPaths = false; // although the folder is the same, so all files shall get them
};

// Changes the paths of files in the project's folder after that has moved.
void MoveSources(ProjectContent& content, std::vector<ClipboxRecord>& clipBox, const CString& former,
                 const CString& folder);

void MoveSources(ProjectContent& content, std::vector<ClipboxRecord>& clipBox,
                 const std::map<CString, CString>& moved);
// Finds the files whose paths are in companions that were missing when the project was opened. They may have
// been copied or moved with the project, too. Returns the new paths by the stored ones. Waits for the disk.
std::map<CString, CString> FindSourcesOf(const std::map<CString, CString>& companions, ProjectContent tracks,
                                         uint32_t formerFolder);

// What Read has found on the disk. Create it on a worker thread, because the disk may not respond.
struct StoredProject
{
    explicit StoredProject(const CString& path, UnclearPaths unclear = UnclearPaths::Replace)
        : files(path), report(files.Read(content, clipBox, unclear))
    {
    }

    ProjectFiles files;
    ProjectContent content;
    std::vector<ClipboxRecord> clipBox;
    OpenReport report;
};
