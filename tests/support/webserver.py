"""The server of the tests, on 127.0.0.1:  webserver.py FOLDER [CERTIFICATE KEY]
It names its port in FOLDER/port, notes each POST in FOLDER/requests and ends when the folder is gone."""
import http.server
import os
import ssl
import sys
import urllib.parse

folder = sys.argv[1]


class Handler(http.server.BaseHTTPRequestHandler):
    def answer(self, status, body, length=None, location=None):
        self.send_response(status)
        self.send_header("Content-Length", length or len(body))
        if location:
            self.send_header("Location", location)
        self.end_headers()
        self.wfile.write(body)

    def do_GET(self):
        if self.path.startswith("/bytes/"):
            self.answer(200, bytes(i % 251 for i in range(int(self.path[7:]))))
        elif self.path == "/broken":
            self.answer(200, b"half", length=8)
        else:
            self.answer(404, b"No such page")

    def do_POST(self):
        body = self.rfile.read(int(self.headers.get("Content-Length", 0))).decode()
        with open(folder + "/requests", "a", encoding="utf-8") as notes:
            notes.write(f"{self.path}\n{self.headers}{body}\n")
        form = urllib.parse.parse_qs(body)
        if form.get("Email") == ["moved"]:
            self.answer(307, b"", location="/elsewhere")
        elif self.path == "/action/GetUploadToken":
            self.answer(200 if self.headers["Authorization"] == "GoogleLogin Auth=granted" else 401, b"<response/>")
        elif form.get("Email") == ["a+b@c"] and form.get("Passwd") == ["ü &x=%1"]:
            self.answer(200, b"SID=1\nAuth=granted\n")
        else:
            self.answer(403, b"Error=BadAuthentication\n")


server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Handler)
if len(sys.argv) > 2:
    context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    context.load_cert_chain(sys.argv[2], sys.argv[3])
    server.socket = context.wrap_socket(server.socket, server_side=True, do_handshake_on_connect=False)
with open(folder + "/port", "w") as port:
    port.write(str(server.server_port))
server.timeout = 0.2
while os.path.isdir(folder):
    server.handle_request()
