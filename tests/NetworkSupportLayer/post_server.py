"""post_server.py smtp|http FOLDER: takes mail from user "user" with the password "pass wörd", or forms.

What Python's own reader makes of a message is written to FOLDER/got: a line for each header of interest and each part.
"""
import email, email.policy, logging, os, sys, warnings, zlib
from http.server import BaseHTTPRequestHandler, HTTPServer

kind, folder = sys.argv[1:]
warnings.simplefilter('ignore')
logging.disable()


def write(data, *more):
    message = email.message_from_bytes(data, policy=email.policy.default)
    lines = list(more) + [f'{name}: {message[name]}' for name in ('From', 'To', 'Subject') if message[name]]
    for part in message.walk():
        if part.is_multipart():
            continue
        content = part.get_payload(decode=True)
        name = part.get_param('name', header='content-disposition') or part.get_content_type()
        shown = content.decode() if len(content) < 100 else f'{len(content)} bytes {zlib.crc32(content)}'
        lines.append(f'{name} {part.get_filename()}: {shown}')
    with open(os.path.join(folder, 'new'), 'w') as got:
        got.write('\n'.join(lines) + '\n')
    os.rename(os.path.join(folder, 'new'), os.path.join(folder, 'got'))


class Form(BaseHTTPRequestHandler):
    def log_message(self, *arguments):
        pass

    def do_POST(self):
        data = self.rfile.read(int(self.headers['Content-Length']))
        write(b'Content-Type: ' + self.headers['Content-Type'].encode() + b'\r\n\r\n' + data)
        self.send_response(201)
        self.end_headers()
        self.wfile.write(b'thanks')


if kind == 'http':
    server = HTTPServer(('127.0.0.1', 0), Form)
    print(server.server_port, flush=True)
    server.serve_forever()

import asyncio
from aiosmtpd.smtp import SMTP, AuthResult


class Inbox:
    async def handle_DATA(self, server, session, envelope):
        if b'refused' in envelope.rcpt_tos[0].encode():
            return '554 No such user here'
        write(envelope.content, f'{envelope.mail_from} > {envelope.rcpt_tos[0]}')
        return '250 OK'


def authenticate(server, session, envelope, mechanism, data):
    return AuthResult(success=data.login == b'user' and data.password == 'pass wörd'.encode(), handled=False)


async def main():
    loop = asyncio.get_running_loop()
    server = await loop.create_server(
        lambda: SMTP(Inbox(), authenticator=authenticate, auth_require_tls=False, auth_required=True, hostname='test'),
        '127.0.0.1', 0)
    print(server.sockets[0].getsockname()[1], flush=True)
    await server.serve_forever()

asyncio.run(main())
