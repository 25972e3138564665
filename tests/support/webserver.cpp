#include "tests/support/webserver.h"

#include <windows.h>
#include <wincrypt.h>

#include "common/files/paths.h"
#include "common/files/textfile.h"
#include "common/system/waiting.h"
#include "common/text/numbers.h"
#include "spare/common/process.h"
#include "tests/support/outside.h"

WebServer::WebServer(Kind kind)
{
    const CString certificate = folder.path + "\\certificate", key = folder.path + "\\key",
                  port = folder.path + "\\port";
    CStringArray command{"python3", GetModuleFolder() + "\\webserver.py", folder.path};
    if (kind != Plain) {
        RunOutside({"openssl", "req", "-x509", "-newkey", "rsa:2048", "-nodes", "-subj",
                    "/CN=127.0.0.1/O=" + NewGuidString(), "-keyout", key, "-out", certificate});
        command.insert(command.end(), {certificate, key});
    }
    if (kind == Secure) {
        const CString encoded = OutputOfOutside({"openssl", "x509", "-in", certificate, "-outform", "der"});
        CertAddEncodedCertificateToSystemStoreW(L"Root", reinterpret_cast<const BYTE*>(encoded.data()),
                                                DWORD(encoded.size()));
    }
    StartOutside(command);
    WaitForFileSize(port, 1, 50'000);
    host = "127.0.0.1:" + ReadTextFile(port);
}

CString WebServer::Requests() const
{
    return ReadTextFile(folder.path + "\\requests");
}
