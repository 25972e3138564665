/*
 * Tells local files from pipes, devices and addresses, and guards existing files against loss. An
 * empty result of LocalPath is the signal the rest relies on: CheckOverwrite then returns at once,
 * and PendingFile makes no draft. Otherwise a PendingFile directs the writing to a draft until
 * Keep gives it the final name.
 */
#include "media/engine/output/localfile.h"

#include "media/engine/log.h"
#ifdef _WIN32
#include "framework/file.h"
#include "framework/wide.h"
#endif

namespace {

const CString FileProtocol = "file:";

std::filesystem::path PathOf(const CString& name)
{
#ifdef _WIN32
    return WidePath(name);
#else
    return name;
#endif
}

FilePtr OpenFile(const std::filesystem::path& path, const char* mode)
{
#ifdef _WIN32
    FILE* file = _wfopen(path.c_str(), Wide(mode).c_str());
#else
    FILE* file = std::fopen(path.c_str(), mode);
#endif
    return {file, std::fclose};
}

} // namespace

std::filesystem::path LocalPath(const CString& name)
{
    if (name.starts_with(FileProtocol)) return PathOf(name.substr(FileProtocol.size()));
    // A single letter before the colon is a drive.
    const size_t colon = name.find(':');
    // "C:/a.mp4" has its colon at index 1 and stays local, while "pipe:1" has it at index 4 and
    // gives an empty path.
    if (name.empty() || name == "-" || (colon != CString::npos && colon > 1)) return {};
    return PathOf(name);
}

void CheckOverwrite(const CString& name, const EngineOptions& settings)
{
    const std::filesystem::path path = LocalPath(name);
    std::error_code ignored;
    if (path.empty() || !std::filesystem::is_regular_file(path, ignored)) return;
    // Equal flags mean that neither or both are set, so the callback decides. Without interaction
    // or a callback, the next branch refuses to replace the file.
    if (settings.overwrite == settings.neverOverwrite && settings.stdinInteraction && settings.mayReplace) {
        if (!settings.mayReplace(name)) Fail(AVERROR(EEXIST), "Not overwriting - exiting");
    } else if (!settings.overwrite || settings.neverOverwrite) {
        Fail(AVERROR(EEXIST), "File '%s' already exists. Exiting.", name.c_str());
    }
#ifdef _WIN32
    if (!CanBeReplaced(Narrow(path.native()))) FailFor(name, AVERROR(EACCES));
#endif
}

FilePtr OpenForWriting(const CString& name)
{
    return OpenFile(PathOf(name), "wb");
}

FilePtr OpenForReading(const CString& name)
{
    return OpenFile(PathOf(name), "rb");
}

PendingFile::PendingFile(const CString& name, bool isOneFile) : name(name), writePath(name)
{
    const std::filesystem::path path = LocalPath(name);
    std::error_code ignored;
    const auto kind = std::filesystem::status(path, ignored).type();
    if (!isOneFile || path.empty() ||
        (kind != std::filesystem::file_type::not_found && kind != std::filesystem::file_type::regular))
        return;
    // Checks now whether the file is locked, not only after the whole conversion.
    if (kind == std::filesystem::file_type::regular && !OpenFile(path, "r+b")) FailFor(name, AVERROR(errno));
    // The prefix is taken off for the draft and put back afterwards, so the write path of
    // "file:a.mp4" also starts with "file:".
    const CString protocol = name.starts_with(FileProtocol) ? FileProtocol : "";
    draft.emplace(name.substr(protocol.size()));
    writePath = protocol + draft->Path();
}

void PendingFile::Keep()
{
    if (draft && !draft->Keep()) FailFor(name, AVERROR(EACCES));
    // Dropping the draft makes a second call do nothing.
    draft.reset();
}
