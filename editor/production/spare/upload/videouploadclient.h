// Signs in to a video-sharing service and asks it for leave to upload a film. It speaks HTTPS only, follows
// no redirection and keeps no password. Each call waits for its answer. Nothing in the editor makes one.
#pragma once

#include "framework/text.h"

struct UploadService
{
    // The section "Upload" of the editor's settings, with these names as its keys. It is shipped empty.
    static UploadService FromSettings();

    CString accountHost, dataHost; // "name" or "name:port"
    CString client, key;           // by which the service knows this program
};

class VideoUploadClient
{
public:
    explicit VideoUploadClient(UploadService service = UploadService::FromSettings())
        : service(std::move(service))
    {
    }

    // The file holds the film's Atom entry. Each is true when the service has agreed.
    bool Upload(const CString& entryPath, const CString& email, const CString& password);
    bool Login(const CString& email, const CString& password);
    bool RequestUploadToken(const CString& entryPath) const;
    void Close() { token.clear(); }

private:
    const UploadService service;
    CString token; // "Auth=..."
};
