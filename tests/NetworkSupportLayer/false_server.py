"""false_server.py KIND: what a client must bear. It answers each connection by the rule of its kind."""
import socket, sys, threading, time

KINDS = {
    'silent': [],
    'chatty': [b'220-never\r\n' * 100000] * 1000,
    'dropping': [b'220 hello\r\n'],
    # They know no EHLO, take a mail, and end or say no more in the middle of it.
    'breaking': [b'220 hello\r\n', b'502 not known\r\n', b'250 hello\r\n', b'250 ok\r\n', b'250 ok\r\n', b'354 go on\r\n'],
    'lying': [b'HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\nshort'],
}


def serve(client):
    with client:
        try:
            for piece in KINDS[sys.argv[1]]:
                client.sendall(piece)
                if sys.argv[1] == 'breaking':
                    client.recv(1000)
            if sys.argv[1] == 'silent':
                time.sleep(60)
        except OSError:
            pass


server = socket.create_server(('127.0.0.1', 0))
print(server.getsockname()[1], flush=True)
while True:
    threading.Thread(target=serve, args=(server.accept()[0],), daemon=True).start()
