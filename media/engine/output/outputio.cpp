/*
 * Connects FFmpeg's buffered I/O to Windows file handles. OpenOutput puts a heap-allocated CHandle
 * into the I/O context as its opaque pointer, WriteOutput and SeekOutput use it, and CloseOutput
 * deletes it. Names that aren't local files go through FFmpeg's own avio functions instead.
 * CloseOutput tells the two kinds apart by the write callback, so callers can treat them alike.
 */
#include "media/engine/output/outputio.h"

#include "framework/file.h"
#include "framework/wide.h"
#include "framework/writefault.h"
#include "media/engine/output/localfile.h"

namespace {

int WriteOutput(void* object, uint8_t* data, int count)
{
    const CHandle& file = *static_cast<CHandle*>(object);
    SetLastError(ERROR_DISK_FULL); // the cause if Windows writes nothing without an error
    if (WriteBytes(file, data, count) == size_t(count)) return count;
    const DWORD cause = GetLastError();
    if (cause == ERROR_FILE_TOO_LARGE) return AVERROR(EFBIG);
    return cause == ERROR_DISK_FULL || cause == ERROR_HANDLE_DISK_FULL ? AVERROR(ENOSPC) : AVERROR(EIO);
}

int64_t SeekOutput(void* object, int64_t offset, int origin)
{
    const CHandle& file = *static_cast<CHandle*>(object);
    LARGE_INTEGER position;
    // AVSEEK_SIZE asks for the size and must not move the position. AVSEEK_FORCE is only a hint
    // and is masked out, because SetFilePointerEx accepts just the plain origins 0 to 2.
    const bool isDone = origin == AVSEEK_SIZE
                            ? GetFileSizeEx(file, &position)
                            : SetFilePointerEx(file, {.QuadPart = offset}, &position, origin & ~AVSEEK_FORCE);
    return isDone ? position.QuadPart : AVERROR(EIO);
}

int OpenForFormat(AVFormatContext* context, AVIOContext** file, const char* url, int flags,
                  AVDictionary** options)
{
    return flags & AVIO_FLAG_READ ? avio_open2(file, url, flags, &context->interrupt_callback, options)
                                  : OpenOutput(*file, url, options);
}

} // namespace

void UseOwnOutput(AVFormatContext& context)
{
    context.io_open = OpenForFormat;
    // Both callbacks must be replaced together, since FFmpeg's default close function wouldn't
    // delete the CHandle.
    context.io_close2 = [](AVFormatContext*, AVIOContext* file) { return CloseOutput(file); };
}

int OpenOutput(AVIOContext*& output, const CString& url, AVDictionary** options)
{
    const std::filesystem::path path = LocalPath(url);
    if (path.empty()) return avio_open2(&output, url.c_str(), AVIO_FLAG_WRITE, nullptr, options);
    auto file = std::make_unique<CHandle>(OpenFileHandle(Narrow(path.native()), GENERIC_WRITE,
                                                         FILE_SHARE_READ | FILE_SHARE_WRITE, CREATE_ALWAYS));
    if (!NoteFailedWrite(bool(*file))) {
        const DWORD cause = GetLastError();
        const bool isMissing = cause == ERROR_PATH_NOT_FOUND || cause == ERROR_FILE_NOT_FOUND;
        return isMissing ? AVERROR(ENOENT) : AVERROR(EACCES);
    }
    constexpr int size = 1 << 18; // few large writes are faster, above all in a network
    auto buffer = static_cast<uint8_t*>(av_malloc(size));
    // A local path can also name a pipe. Without a seek callback the context is not seekable, and
    // muxers then don't try to go back and patch the header.
    const bool isPipe = GetFileType(*file) == FILE_TYPE_PIPE;
    if (buffer)
        output = avio_alloc_context(buffer, size, 1, file.get(), nullptr, WriteOutput,
                                    isPipe ? nullptr : SeekOutput);
    if (!buffer || !output) {
        // The context hasn't taken over anything yet, so the buffer is freed here and the
        // unique_ptr deletes the handle.
        av_free(buffer);
        return AVERROR(ENOMEM);
    }
    // Makes FFmpeg collect 262,144 bytes before it writes, instead of passing on smaller pieces.
    output->min_packet_size = size;
    std::ignore = file.release(); // CloseOutput deletes it
    return 0;
}

int CloseOutput(AVIOContext* output)
{
    if (!output || output->write_packet != WriteOutput) return avio_close(output);
    // The flush can be the first write that fails, so the error is read after it and before the
    // context is freed.
    avio_flush(output);
    const int result = output->error;
    delete static_cast<CHandle*>(output->opaque);
    // avio_context_free doesn't free the buffer. It is taken from the context because FFmpeg may
    // have replaced the one that was allocated.
    av_freep(&output->buffer);
    avio_context_free(&output);
    return result;
}
