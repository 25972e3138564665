// Signs in to a video-sharing service and requests permission to upload a film. It uses only HTTPS, follows
// no redirections and stores no password. Each call waits for the answer. The editor never uses it.
#pragma once

#include "framework/text.h"

struct UploadService
{
    // Reads the section "Upload" of the editor's settings, whose keys are the names of these members. By
    // default, it contains no hosts.
    static UploadService FromSettings();

    CString accountHost, dataHost; // "name" or "name:port"
    CString client, key;           // identify this program to the service
};

class VideoUploadClient
{
public:
    explicit VideoUploadClient(UploadService service = UploadService::FromSettings())
        : service(std::move(service))
    {
    }

    // The file contains the Atom entry of the film. Both return true if the service has accepted the request.
    bool Upload(const CString& entryPath, const CString& email, const CString& password);
    bool Login(const CString& email, const CString& password);
    bool RequestUploadToken(const CString& entryPath) const;
    void Close() { token.clear(); }

private:
    const UploadService service;
    CString token; // "Auth=..."
};
