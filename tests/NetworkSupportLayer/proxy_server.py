"""proxy_server.py: leads on to servers of this machine, by CONNECT, SOCKS 4a or SOCKS 5, whichever is spoken."""
import select, socket, struct, threading


def lead(client):
    first = client.recv(1)
    if first == b'\x05':
        client.recv(ord(client.recv(1)))
        client.sendall(b'\x05\x00')
        kind = client.recv(4)[3]
        host = client.recv(4 if kind == 1 else ord(client.recv(1)))
        port, answer = struct.unpack('>H', client.recv(2))[0], b'\x05\x00\x00\x01' + bytes(6)
    elif first == b'\x04':
        port = struct.unpack('>BH', client.recv(3))[1]
        texts = 2 if client.recv(4)[:3] == bytes(3) else 1  # the user, and the host where it is a name
        while texts > 0:
            texts -= client.recv(1) == b'\0'
        answer = b'\x00\x5a' + bytes(6)
    else:
        request = first
        while not request.endswith(b'\r\n\r\n'):
            request += client.recv(1)
        port, answer = int(request.split()[1].rsplit(b':', 1)[1]), b'HTTP/1.1 200 OK\r\n\r\n'
    server = socket.create_connection(('127.0.0.1', port))
    client.sendall(answer)
    other = {client: server, server: client}
    while True:
        for end in select.select(list(other), [], [])[0]:
            data = end.recv(65536)
            if not data:
                return client.close(), server.close()
            other[end].sendall(data)


listener = socket.create_server(('127.0.0.1', 0))
print(listener.getsockname()[1], flush=True)
while True:
    threading.Thread(target=lead, args=(listener.accept()[0],), daemon=True).start()
