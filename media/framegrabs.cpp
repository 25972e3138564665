#include "media/framegrabs.h"

#include "media/mediareader.h"

static std::unique_ptr<FrameReader> OpenReader(const CString& path)
{
    if (IsRecordingName(path)) return OpenRecording ? OpenRecording(path) : nullptr;
    auto reader = std::make_unique<MediaReader>();
    if (!reader->Open(path)) return nullptr;
    return reader;
}

bool IsRecordingName(const CString& path)
{
    const CString ending = path.substr(path.size() < 4 ? 0 : path.size() - 4);
    for (const char* own : {".wqz", ".wqn", ".exe"})
        if (!_stricmp(ending.c_str(), own)) return true;
    return false;
}

ImagePtr GrabFrameAt(const CString& path, FrameReader* reader, int stream, int64_t milliseconds)
{
    std::unique_ptr<FrameReader> own;
    if (!reader) {
        own = OpenReader(path);
        reader = own.get();
    }
    return reader ? reader->GetFrameAtTime(stream, milliseconds) : nullptr;
}
