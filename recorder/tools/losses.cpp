/*
 * Builds the texts that warn the user about sound, quizzes, webcam films and parts that a result
 * lacks. The helpers return either an empty text or lines that begin with a line break, so the
 * public functions can simply join them. Conversions and changes read their files inside a
 * question that the user can cancel, whereas the functions for cutting and merging read them
 * directly on the caller's thread.
 */
#include "recorder/tools/losses.h"

#include <algorithm>

#include "common/files/paths.h"
#include "framework/app.h"
#include "framework/resources.h"
#include "media/framegrabs.h"
#include "media/playerlimits.h"
#include "recfile/quiz/quizfile.h"
#include "recorder/resource.h"
#include "recorder/settings/outputformat.h"
#include "recorder/tools/convertrecording.h"
#include "recorder/tools/filefacts.h"
#include "skin/windows/askwithcancel.h"

namespace {

CString LostSound(const CString& source, const CString& target)
{
    // The source is only read if the target has a known format without sound, because the
    // conditions are tested from left to right.
    const OutputFormatInfo* const format = FormatOfPath(target);
    const bool isLost = format && !format->hasSound && !ReadFileFacts(source).audio.empty();
    return isLost ? "\n" + LoadText(IDS_SWF_HAS_NO_SOUND) : "";
}

CString LostPlayers(const CString& film)
{
    const OutputFormatInfo* const format = FormatOfPath(film);
    // The film is only opened for encoded formats, and its first video stream decides about the
    // size.
    if (!format || !format->isEncoded) return {};
    const std::vector<VideoStreamInfo> video = ReadFileFacts(film).video;
    const bool isTooLarge =
        !video.empty() && IsTooLargeForManyPlayers({video.front().width, video.front().height}, {});
    return isTooLarge ? "\n" + LoadText(IDS_FILM_TOO_LARGE) : "";
}

CString LostQuiz(const CStringArray& sources)
{
    // All sources add to one list, so the message appears once even if several of them have a
    // quiz.
    std::vector<QuizItem> quizzes;
    for (const CString& source : sources) ReadRecordingQuiz(source, quizzes);
    return quizzes.empty() ? "" : "\n" + LoadText(IDS_QUIZ_IS_LOST);
}

// Returns all parts of the recording that the file belongs to.
CStringArray AllPartsWith(const CString& file)
{
    const CStringArray parts = PartsOf(FirstPartOf(file));
    // A file that its own list of parts doesn't contain stands for itself, so the result is never
    // empty.
    return std::ranges::find(parts, file) != parts.end() ? parts : CStringArray{file};
}

// Returns the text and then the files, each in its own line, or nothing if there are no files.
CString FileLines(int text, const CStringArray& files)
{
    CString lines = files.empty() ? "" : "\n" + LoadText(text);
    for (const CString& file : files) lines += "\n" + file;
    return lines;
}

// Names the parts and the film of the webcam that belong to the sources, but are not among them. The user has
// agreed to replace the target.
CString LostFiles(const CStringArray& sources, const CString& target)
{
    CStringArray lost;
    bool hasWebcamFilm = false;
    for (const CString& source : sources) {
        const CStringArray parts = AllPartsWith(source);
        for (const CString& part : parts)
            if (!IsSameFile(part, target) && std::ranges::find(sources, part) == sources.end() &&
                std::ranges::find(lost, part) == lost.end())
                lost.push_back(part);
        // Taking the front is valid because AllPartsWith returns at least the file itself.
        hasWebcamFilm |= !WebcamFilesOf(parts.front()).empty();
    }
    return (hasWebcamFilm ? "\n" + LoadText(IDS_WEBCAM_FILM_IS_LOST) : "") +
           FileLines(IDS_PARTS_ARE_LOST, lost);
}

// The sources may be on a disk that doesn't respond.
template<class Question>
CString Ask(const Question& question)
{
    // Cancelling gives the same empty text as a result without losses.
    return AskWithCancel(LoadText(IDS_PREPARING), question).value_or("");
}

} // namespace

bool AcceptsLosses(const CString& source, const CString& target)
{
    if (!HasFormat(target, OutputFormat::Swf)) return true;
    const std::optional<FileFacts> facts = AskForFileFacts(source);
    // Without facts the conversion is refused, while a source without video has no frame rate to
    // ask about.
    if (!facts || facts->video.empty()) return facts.has_value();
    // The usual rate is calculated for a length of 0, the possible one for the real length in
    // seconds: 90000 ms are passed as 90.0. The user is only asked if the two differ.
    const int usual = FlashRateFor(facts->video.front().frameRate, 0),
              possible = FlashRateFor(facts->video.front().frameRate, double(facts->milliseconds) / 1000);
    return possible == usual ||
           AfxMessageBox(Format(LoadText(IDS_SWF_GETS_FEWER_FRAMES).c_str(), possible, usual), MB_YESNO) ==
               IDYES;
}

CString LossesOfConversion(const CString& source, const CString& target)
{
    return Ask([=] {
        return LostSound(source, target) + (IsRecordingName(target) ? "" : LostQuiz({source})) +
               LostPlayers(target);
    });
}

CString LossesOfCut(const CString& source, const CString& target)
{
    return LostSound(source, target) + LostQuiz({source}) + LostFiles({source}, target);
}

CString LossesOfMerge(const CStringArray& sources, const CString& target)
{
    return LostQuiz(sources) + LostFiles(sources, target);
}

CString LossesOfChange(const CString& file)
{
    return Ask([=] {
        CStringArray parts = AllPartsWith(file);
        // The changed file is taken out, so a recording with a single part leaves an empty list
        // and no text.
        std::erase(parts, file);
        return FileLines(IDS_PARTS_NOT_CHANGED, parts);
    });
}

CString FurtherParts(const CStringArray& files)
{
    CString lines;
    // With the files a, b and c, only b and c are listed. No file or a single one gives an empty
    // text.
    for (size_t i = 1; i < files.size(); ++i) lines += "\n" + files[i];
    return lines.empty() ? "" : "\n" + Format(LoadText(IDS_RECORDING_SPLIT).c_str(), lines.c_str());
}
