// A web server on 127.0.0.1 that runs while this object exists. Its pages are defined in webserver.py.
#pragma once

#include "tests/support/folder.h"

class WebServer
{
public:
    enum Kind
    {
        Plain,
        Secure,              // with a new certificate that this test program's Wine profile trusts
        UntrustedCertificate // with a certificate that isn't trusted
    };
    explicit WebServer(Kind kind = Plain);

    // Returns the path, headers and body of all POST requests.
    CString Requests() const;

    CString host; // with the port

private:
    TestFolder folder;
};
