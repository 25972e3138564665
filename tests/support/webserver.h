// A server on 127.0.0.1 for as long as this lives. Its pages stand in webserver.py.
#pragma once

#include "tests/support/folder.h"

class WebServer
{
public:
    enum Kind
    {
        Plain,
        Secure,              // with a new certificate that this test program's Wine profile trusts
        UntrustedCertificate // with one that nobody trusts
    };
    explicit WebServer(Kind kind = Plain);

    // The path, headers and body of every POST so far.
    CString Requests() const;

    CString host; // with its port

private:
    TestFolder folder;
};
