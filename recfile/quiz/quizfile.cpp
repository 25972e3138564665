/*
 * Moves quiz lists between memory, quiz files and finished recordings. Reading parses all bytes
 * before it touches the caller's list, so a failure leaves that list as it was. A recording keeps
 * its quiz either among its blocks or in a trailer behind its counted bytes, and AppendQuizTrailer
 * sets the latter.
 */
#include "recfile/quiz/quizfile.h"

#include "common/files/fileaccess.h"
#include "common/files/paths.h"
#include "framework/file.h"
#include "framework/writefault.h"
#include "recfile/writing/recordingrewrite.h"

static bool AppendItems(std::string_view bytes, std::vector<QuizItem>& items)
{
    const auto loaded = LoadQuizItems(bytes);
    // An intact but empty list counts as missing, so the caller gets false for it, too.
    if (!loaded || loaded->empty()) return false;
    items.insert(items.end(), loaded->begin(), loaded->end());
    return true;
}

bool WriteQuizItems(const CString& path, const std::vector<QuizItem>& items)
{
    return ReplaceWholeFile(path, StoreQuizItems(items));
}

bool ReadQuizItems(const CString& path, std::vector<QuizItem>& items, int64_t offset)
{
    const FileSource file(path);
    return AppendItems(ByteReader(file, offset).Bytes(file.Size() - offset), items);
}

bool ReadRecordingQuiz(const CString& recording, std::vector<QuizItem>& items, const CString& password)
{
    RecordingFile file;
    if (file.Open(recording, password) != RecordingError::None) return false;
    const bool isInside = file.head.header.quizBytes > 0;
    return AppendItems(isInside ? ReadBlocks(file, file.head).quiz : ReadQuizTrailer(file, file.head), items);
}

// Needs no room for a second copy of a long recording. After a failure, the file is unchanged.
static bool AppendToFile(const CString& path, int64_t end, std::string_view bytes)
{
    const CHandle file = OpenFileForWrite(path, end);
    if (!NoteFailedWrite(bool(file))) return false;
    if (WriteBytes(file, bytes.data(), bytes.size()) == bytes.size()) return true;
    // Part of the bytes may already be in the file, so it is cut back to its old end.
    SetFilePointerEx(file, {.QuadPart = end}, nullptr, FILE_BEGIN);
    SetEndOfFile(file);
    return false;
}

bool AppendQuizTrailer(const CString& recording, const CString& quizFile)
{
    // No file gives an empty text, which still gets its count in the trailer. A file that exists
    // but can't be read gives nothing, and the function then stops before the rewrite.
    const std::optional<CString> quiz =
        quizFile.empty() || !FileExists(quizFile) ? CString() : ReadWholeFile(quizFile);
    constexpr DWORD patience = 5000;
    CanBeReplaced(recording, patience); // A virus scanner may be reading the new file.
    RecordingRewrite rewrite;
    if (!quiz || !rewrite.Open(recording)) return false;
    AppendCounted(rewrite.trailer.emplace(), *quiz);
    const int64_t end = rewrite.head.header.totalBytes;
    // Growing in place needs a file that ends where the header says. With totalBytes 1000, a file
    // of 1000 bytes can grow, but one of 1040 already has something behind the recording and is
    // saved anew.
    const bool canGrow = end == rewrite.old.whole.Size() &&
                         end + std::ssize(*rewrite.trailer) <= MaxRecordingBytes; // It has no trailer yet.
    return canGrow ? AppendToFile(recording, end, *rewrite.trailer) : rewrite.Save();
}
