"""font_service.py FOLDER [MODE]: a stand-in for the font service, over TLS with FOLDER/server.pem.

Fonts are the files FOLDER/fonts/NAME.ttf; FOLDER/log gets a line for each request. The modes: "poor" has no credit when a
job is closed, "stall" never answers what comes after the log-on, "drip" takes days for it, "page" answers everything with
a page and status 502, "blank" gives jobs no names, "keyless" gives sessions none, "lost" closes the first job without an
answer, "brief" ends a session with each download, "gone" then lets nobody log on again.
"""
import base64, os, ssl, sys, time
from http.server import BaseHTTPRequestHandler, ThreadingHTTPServer
from urllib.parse import parse_qsl, urlsplit
from xml.sax.saxutils import escape

folder, mode = sys.argv[1], (sys.argv + [''])[2]
TOKEN, KEY = 'token', 'application'
session, job = ['session'], ['job 1']


def refusal(text):
    return 500, f'<ServiceError xmlns="urn:fonts"><Message>{text}</Message></ServiceError>'


class Service(BaseHTTPRequestHandler):
    protocol_version = 'HTTP/1.1'

    def log_message(self, *arguments):
        pass

    def answer(self):
        body = self.rfile.read(int(self.headers.get('Content-Length', 0))).decode()
        url = urlsplit(self.path)
        operation = url.path.rstrip('/').rsplit('/', 1)[1]
        query = dict(parse_qsl(url.query))
        with open(os.path.join(folder, 'log'), 'a') as log:
            print(self.command, operation, url.query, body, file=log)
        if not url.scheme or self.headers['AppKey'] != KEY:
            return refusal('App key not supplied')
        if mode == 'page':
            return 502, '<html><body>Bad gateway</body></html>'
        if operation == 'Authenticate':
            if self.headers['AuthorizationKey'] != TOKEN:
                return 401, ''
            if mode == 'gone' and session[0] != 'session':
                return 502, ''
            name = '' if mode == 'keyless' else session[0]
            return 200, f'<Account><AuthorizationKey>{name}</AuthorizationKey></Account>'
        if self.headers['AuthorizationKey'] != session[0]:
            return refusal('Authentication failed - session ID invalid')
        if mode == 'stall':
            time.sleep(60)
        if mode == 'drip':
            return 200, ' ' * 1000000
        if operation == 'FindFontByName':
            found = os.path.exists(self.font(query['mfsFontName']))
            fonts = f'<MFSFont><fontContentID>{escape(query["mfsFontName"])}</fontContentID></MFSFont>' if found else ''
            return 200, f'<MFSFonts xmlns="urn:fonts"><FontList>{fonts}</FontList></MFSFonts>'
        if operation == 'StartJob':
            return 200, '<string/>' if mode == 'blank' else f'<string>{job[0]}</string>'
        if query.get('mfsJobId') != job[0]:
            return refusal('No such job')
        if operation == 'DownloadFontByID':
            if query['mfsUpdateCache'] == 'false':
                return 200, ''
            if mode in ('brief', 'gone'):
                session[0] += '-'
            with open(self.font(query['mfsFontContentId']), 'rb') as font:
                return 200, f'<base64Binary>{base64.encodebytes(font.read()).decode()}</base64Binary>'
        if operation == 'GetJobDetails':
            return 200, '<Job><Price>17</Price></Job>'
        if operation == 'CloseJob' and mode == 'poor' and 'mfsCancel' not in query:
            return refusal('User has no credit to close the job')
        if operation == 'CloseJob' and mode == 'lost' and job[0] == 'job 1':
            job[0] = 'job 2'
            return 502, ''
        return 200, '<ok/>'

    def font(self, name):
        return os.path.join(folder, 'fonts', os.path.basename(name) + '.ttf')

    def do_GET(self):
        status, text = self.answer()
        data = text.encode()
        self.send_response(status)
        self.send_header('Content-Length', str(len(data)))
        self.end_headers()
        for byte in data if data.isspace() else b'':
            self.wfile.write(bytes([byte]))
            time.sleep(0.2)
        self.wfile.write(data)

    do_POST = do_GET


server = ThreadingHTTPServer(('127.0.0.1', 0), Service)
context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
context.load_cert_chain(os.path.join(folder, 'server.pem'))
server.socket = context.wrap_socket(server.socket, server_side=True)
print(server.server_address[1], flush=True)
server.serve_forever()
