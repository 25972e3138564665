/*
 * Lets pages choose media files, write and preview them, and show their properties. Both choosers
 * build a list of filters and pass it to ChooseFiles, which adds the one for all media. For the
 * properties, ReadMediaProperties classifies the file and hands a growing list of lines to the
 * matching Describe function. ShowMediaProperties runs that reading behind a window with a cancel
 * button and builds the message box only when the lines are complete.
 */
#include "editor/panels/mediafiles.h"

#include <set>

#include "common/drawing/pictureheader.h"
#include "common/files/downloaded.h"
#include "common/files/fileaccess.h"
#include "common/files/mediatypes.h"
#include "common/files/paths.h"
#include "common/system/process.h"
#include "common/text/time.h"
#include "editor/places.h"
#include "editor/project/files/projectfiles.h"
#include "editor/project/mediaimport.h"
#include "editor/project/resource.h"
#include "editor/resource.h"
#include "framework/app.h"
#include "framework/file.h"
#include "framework/filedraft.h"
#include "framework/memoryshare.h"
#include "framework/resources.h"
#include "media/framegrabs.h"
#include "media/mediaprobes.h"
#include "recfile/recordinginfo.h"
#include "skin/windows/askwithcancel.h"
#include "skin/windows/skinmessagebox.h"

namespace {

// The trailing semicolon is needed, because further patterns are appended directly to this text.
const CString Recordings = "*.WQZ;*.WQN;";
const FileFilters MediaFilters{{"All video files", Recordings + FilmTypes},
                               {"All audio files", SoundTypes},
                               {"All image files", CString(PictureTypes) + ";" + FilmedPictureTypes}};

// Initially selects the last filter, which shows all supported files.
CStringArray ChooseFiles(HWND owner, FileFilters filters)
{
    // The list is a parameter by value, so adding to it doesn't alter the caller's filters. The
    // index of the initial filter must be taken after this line, when the new filter is the last
    // one.
    filters.push_back({"All media files", Recordings + MediaTypes()});
    return AskForFiles({FileQuestion::OpenSeveral, owner, filters, filters.size() - 1}).paths;
}

using Properties = std::vector<MediaProperty>;

MediaProperty Duration(double seconds)
{
    return {"Duration: " + FormatDuration(seconds)};
}

void DescribeSound(Properties& lines, const std::vector<AudioStreamInfo>& streams)
{
    // Streams are numbered from 1 for the user. The value true after a text marks the line as a
    // heading, which ShowMediaProperties displays differently.
    for (size_t i = 0; i < streams.size(); ++i)
        lines.insert(lines.end(), {{Format("Audio Stream #%zu", i + 1), true},
                                   Duration(streams[i].duration),
                                   {Format("Channels: %d", streams[i].channels)},
                                   {Format("Sample rate: %d Hz", streams[i].sampleRate)}});
}

void DescribeFilm(Properties& lines, const CString& path)
{
    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    std::vector<VideoStreamInfo> video;
    // Recordings have their own probe, but both probes fill the same three variables, so the lines
    // below serve either kind. If a list of streams stays empty, its section is simply left out.
    if (IsRecordingName(path))
        ProbeRecordingInfo(path, info, audio, video);
    else
        ProbeMediaInfo(path, info, audio, video);
    lines.insert(lines.end(), {{"Type: " + LoadText(IDS_VIDEO)}, Duration(info.sourceRangeMs / 1000.0)});
    // A stream's duration is the distance between its ends, converted to seconds: from 500 to 5500
    // ms it is 5.0, even though the stream doesn't start at 0.
    for (size_t i = 0; i < video.size(); ++i)
        lines.insert(lines.end(), {{Format("Video Stream #%zu", i + 1), true},
                                   Duration((video[i].endMs - video[i].startMs) / 1000.0),
                                   {Format("Resolution: %d x %d", video[i].width, video[i].height)},
                                   {Format("Frame rate: %-.3f", video[i].frameRate)}});
    DescribeSound(lines, audio);
}

void DescribeSoundFile(Properties& lines, const CString& path)
{
    MediaInfo info;
    std::vector<AudioStreamInfo> audio;
    // No total duration is listed for a sound file. The durations come from its streams.
    ProbeAudioInfo(path, info, audio);
    lines.push_back({"Type: " + LoadText(IDS_AUDIO)});
    DescribeSound(lines, audio);
}

void DescribePicture(Properties& lines, const CString& path)
{
    lines.push_back({"Type: " + LoadText(IDS_IMAGE)});
    // A file that can't be read counts as empty here. Without a recognised header the user still
    // sees the type, but no dimensions.
    const CString file = ReadWholeFile(path, MemoryShare::ForFiles).value_or("");
    if (const std::optional<PictureHeader> picture = ReadPictureHeader(file))
        lines.insert(lines.end(), {{Format("Width: %d", int(picture->UprightWidth()))},
                                   {Format("Height: %d", int(picture->UprightHeight()))},
                                   {Format("Bits per pixel: %d", picture->bits)}});
}

} // namespace

CStringArray ChooseMediaFiles(HWND owner)
{
    FileFilters filters{{"Pendrolix Vestrel files (*.wqz)", "*.WQZ"},
                        {"Pendrolix media files (*.wqn)", "*.WQN"}};
    // The program's own formats come first, then the general groups. ChooseFiles puts the filter
    // for all media after them.
    filters.insert(filters.end(), MediaFilters.begin(), MediaFilters.end());
    return ChooseFiles(owner, std::move(filters));
}

CStringArray ChooseLibraryFiles(HWND owner)
{
    FileFilters filters = MediaFilters;
    for (const CString name : {"WQZ (*.wqz)", "AVI (*.avi)", "MP4 (*.mp4)", "FLV (*.flv)", "SWF (*.swf)",
                               "WMV (*.wmv)", "WAV (*.wav)", "WMA (*.wma)", "MP3 (*.mp3)", "MPA (*.mpa)",
                               "AAC (*.aac)", "BMP (*.bmp)", "PNG (*.png)", "JPEG (*.jpg)", "GIF (*.gif)"}) {
        // Cuts the pattern out of the name, from the asterisk up to the closing bracket, which
        // must be the last character. In "JPEG (*.jpg)" the asterisk is at 6 of 12 characters, so
        // 12 - 6 - 1 = 5 characters remain: "*.jpg". That one is then widened to include "*.jpeg".
        const size_t pattern = name.find('*');
        const CString extension = name.substr(pattern, name.size() - pattern - 1);
        filters.push_back({name, extension == "*.jpg" ? "*.jpg;*.jpeg" : extension});
    }
    return ChooseFiles(owner, std::move(filters));
}

bool MayContactOthers(const CStringArray& paths)
{
    if (paths.empty()) return true;
    // Names every computer, but not all of its files, because an unknown one must not hide among known ones.
    CString question = LoadText(IDS_LEADS_ELSEWHERE);
    // The insertion succeeds only for a computer that isn't in the set yet, so the question shows
    // the first path of each computer. Two files on one computer and one on another give two
    // lines. "No" is the default button, so pressing Enter by habit doesn't agree.
    std::set<CString> servers;
    for (const CString& path : paths)
        if (servers.insert(ComputerOf(path)).second) question += "\n" + path;
    return AfxMessageBox(question, MB_YESNO | MB_DEFBUTTON2) == IDYES;
}

std::optional<bool> WriteUnlessCancelled(const CString& path, const CString& bytes)
{
    // The bytes go to a draft first, and the draft replaces the target only if it was written
    // completely and no stop was requested by then. The order of the conditions matters, because
    // the move is the step that touches the old file. The lambda holds copies of the path and the
    // bytes, so it doesn't depend on the caller's strings.
    return AskWithCancel("Saving ...", [=](const std::stop_token& stop) {
        const FileDraft draft(path);
        return ReplaceWholeFile(draft.Path(), bytes) && !stop.stop_requested() &&
               MoveOver(draft.Path(), path);
    });
}

CString MediaTypeName(const CString& path)
{
    const ItemKind kind = ClassifyMediaFile(path);
    return LoadText(kind == ItemKind::Audio ? IDS_AUDIO : kind == ItemKind::Picture ? IDS_IMAGE : IDS_VIDEO);
}

void PreviewMediaFile(const CString& path)
{
    const CString previewer = Places().programFolder + "\\Recorder\\Player\\Previewer.exe";
    if (!LaunchProgram(previewer, {path})) AfxMessageBox("The previewer could not be started:\n" + previewer);
}

std::vector<MediaProperty> ReadMediaProperties(const CString& path)
{
    Properties lines{{"File name: " + path}};
    // Everything below needs the file itself, so a missing one gets just its name and a notice.
    if (!FileExists(path)) return {lines[0], {LoadText(IDS_FILE_MISSING)}};
    // Converts bytes to units of 1024 * 1024, so 1572864 bytes are shown as 1.500 MB.
    lines.push_back({Format("File size: %-.3f MB", double(GetFileSizeByName(path)) / (1024 * 1024))});
    // The three functions share one signature, so the expression below can choose one and call it.
    // A kind that is neither video nor audio is read as a picture.
    const ItemKind kind = ClassifyMediaFile(path);
    (kind == ItemKind::Video   ? DescribeFilm
     : kind == ItemKind::Audio ? DescribeSoundFile
                               : DescribePicture)(lines, path);
    return lines;
}

void ShowMediaProperties(HWND owner, const CString& path)
{
    // Reading may take long, so it can be cancelled. In that case there is no result and no box
    // appears. The lambda copies the path for the same reason as in WriteUnlessCancelled.
    const std::optional<Properties> properties =
        AskWithCancel("Loading ...", [=] { return ReadMediaProperties(path); });
    if (!properties) return;
    // The owner may be a child window such as a page, so the box is attached to its top-level
    // window.
    SkinMessageBox box(GetAncestor(owner, GA_ROOT));
    for (const MediaProperty& property : *properties) {
        box.lines.push_back(property.text);
        box.lineKinds.push_back(property.isHeading ? SkinMessageBox::Heading : SkinMessageBox::WrappedText);
    }
    box.width = 400;
    box.keepWidth = true;
    box.DoModal();
}
