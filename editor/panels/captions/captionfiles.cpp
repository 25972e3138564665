#include "editor/panels/captions/captionfiles.h"

#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "editor/project/files/companionfiles.h"
#include "framework/file.h"

namespace {

// UTF-16 without a byte order mark is recognised by the zero byte in the first character.
CString TextOf(CString bytes)
{
    if (bytes.size() > 1 && !bytes[0] != !bytes[1]) bytes.insert(0, bytes[0] ? "\xFF\xFE" : "\xFE\xFF");
    CString text = TextOfBytes(bytes);
    std::erase(text, '\0');
    return text;
}

// Without a byte order mark, some players read the text in the code page of the computer. In English texts,
// that makes no difference, but there are programs that don't know the mark.
CString WithByteOrderMark(const CString& text)
{
    const bool isAscii = std::ranges::all_of(text, [](char byte) { return uint8_t(byte) < 0x80; });
    return (isAscii ? "" : "\xEF\xBB\xBF") + text;
}

} // namespace

Captions ReadCaptionFile(const CString& path, const CaptionItem& model, double frameRate)
{
    const CString bytes = ReadWholeFile(path).value_or("");
    if (HasExtension(path, ".srt")) return ReadSubRip(TextOf(bytes), model);
    if (HasExtension(path, ".sub")) return ReadSub(TextOf(bytes), model, frameRate);
    if (HasExtension(path, ".smi")) return ReadSami(TextOf(bytes), model);
    if (HasExtension(path, ".txt")) return ReadPlainText(TextOf(bytes), model);
    if (HasExtension(path, ".cap")) return SalvageCaptionList(bytes);
    return {};
}

CString CaptionFileBytes(const CString& path, const Captions& captions)
{
    if (HasExtension(path, ".srt")) return WithByteOrderMark(WriteSubRip(captions));
    if (HasExtension(path, ".cap")) return captions.empty() ? "" : StoreCaptionList(captions);
    return WritePlainText(captions);
}
