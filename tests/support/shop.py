"""A shop that sends payment requests, takes payments and thanks, with an authority that vouches for it.

For somebody who tries the wallet out, it runs by itself, and prints how to start the wallet of the README's folder and
what to open there:

    python3 tests/support/shop.py
"""

import contextlib
import http.server
import io
import pathlib
import ssl
import subprocess
import tempfile
import threading
import time
import urllib.parse

NAME = "Varnex Test Bakery"
PRICE = 150_000_000
THANKS = "Thank you! <Your cake> is still warm & waits."

# Everybody can see who is paid by such a script, and nobody has the key.
SCRIPT = bytes.fromhex("76a914") + bytes(range(20)) + bytes.fromhex("88ac")
THIEF = SCRIPT.replace(bytes(range(20)), bytes(range(1, 21)))

REQUESTS = {
    "good": "one that the wallet knows to be the shop's",
    "expired": "one that comes too late",
    "altered": "one that somebody has changed to be paid himself",
    "foreign": "one of somebody who takes the shop's name",
    "endless": "one without an end",
}

CERTIFICATES = """
[req]
distinguished_name = name
prompt = no
[name]
[authority]
basicConstraints = critical, CA:TRUE
[shop]
basicConstraints = critical, CA:FALSE
subjectAltName = IP:127.0.0.1
"""


def openssl(*arguments, data=b""):
    return subprocess.run(["openssl", *map(str, arguments)], input=data, check=True, capture_output=True).stdout


# The messages are fields after each other: a key with the kind of the value, and the value.


def encode_number(value):
    """Seven bits in each byte, the lowest first."""
    return bytes([value & 127 | 128]) + encode_number(value >> 7) if value > 127 else bytes([value])


def field(key, value):
    if isinstance(value, int):
        return encode_number(key << 3) + encode_number(value)
    value = value.encode() if isinstance(value, str) else value
    return encode_number(key << 3 | 2) + encode_number(len(value)) + value


def read_fields(message):
    """The values by their keys. Those that are no numbers stay bytes."""
    stream = io.BytesIO(message)
    found = {}

    def read_number():
        byte = stream.read(1)[0]
        return byte if byte < 128 else byte & 127 | read_number() << 7

    while stream.tell() < len(message):
        key = read_number()
        value = read_number()
        found.setdefault(key >> 3, []).append(stream.read(value) if key & 7 == 2 else value)
    return found


class Shop:
    """Open from its beginning to `close`. Whoever trusts `authority`, a file in the folder, knows it by its name."""

    def __init__(self, folder, script=SCRIPT):
        self.folder = pathlib.Path(folder)
        self.script = script
        self.payments = []  # the fields of each
        self.headers = []  # of each request to the server
        self.wasted = 0  # bytes of the endless request that were taken
        (self.folder / "certificates.cnf").write_text(CERTIFICATES)
        self.authority = self.certify("authority", "Varnex Test Authority")
        self.certify("stranger", "Varnex Test Authority")
        self.certify("shop", NAME, "authority")
        self.certify("foreign", NAME, "stranger")

        context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
        context.load_cert_chain(self.folder / "shop.pem", self.folder / "shop.key")
        self.server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Handler)
        self.server.shop = self
        self.server.socket = context.wrap_socket(self.server.socket, server_side=True)
        self.url = f"https://127.0.0.1:{self.server.server_port}"
        threading.Thread(target=self.server.serve_forever, daemon=True).start()

    def close(self):
        self.server.shutdown()
        self.server.server_close()

    def certify(self, file, name, issuer=None):
        """A new key and the certificate for it, by itself or by the issuer."""
        certificate = self.folder / f"{file}.pem"
        arguments = ["-config", self.folder / "certificates.cnf", "-extensions", "shop" if issuer else "authority"]
        if issuer:
            arguments += ["-CA", self.folder / f"{issuer}.pem", "-CAkey", self.folder / f"{issuer}.key"]
        arguments += ["-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:P-256", "-nodes", "-days", 30]
        arguments += ["-subj", f"/CN={name}", "-keyout", self.folder / f"{file}.key", "-out", certificate]
        openssl("req", "-x509", *arguments)
        return certificate

    def link(self, kind="good"):
        return f"varnex:?r={urllib.parse.quote(f'{self.url}/{kind}', safe='')}"

    def request(self, kind):
        now = int(time.time())
        details = field(1, "regtest") + field(2, field(1, PRICE) + field(2, self.script)) + field(3, now)
        details += field(4, now - 3600 if kind == "expired" else now + 3600)
        details += field(5, "One cake & <candles>") + field(6, f"{self.url}/payment") + field(7, "order 17")
        signer = self.folder / ("foreign" if kind == "foreign" else "shop")
        certificate = openssl("x509", "-in", f"{signer}.pem", "-outform", "DER")
        request = field(2, "x509+sha256") + field(3, field(1, certificate)) + field(4, details)
        signature = openssl("dgst", "-sha256", "-sign", f"{signer}.key", data=request + field(5, ""))
        if kind == "altered":
            request = request.replace(self.script, THIEF)
        return request + field(5, signature)


class Handler(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        kind = self.path.strip("/")
        if kind == "endless":
            self.begin("application/varnex-paymentrequest")
            with contextlib.suppress(OSError):
                while True:
                    self.server.shop.wasted += self.wfile.write(bytes(10_000))
        elif kind in REQUESTS:
            self.begin("application/varnex-paymentrequest")
            self.wfile.write(self.server.shop.request(kind))
        else:
            self.send_error(404)

    def do_POST(self):
        payment = self.rfile.read(int(self.headers["Content-Length"]))
        self.server.shop.payments.append(read_fields(payment))
        self.begin("application/varnex-paymentack")
        self.wfile.write(field(1, payment) + field(2, THANKS))

    def begin(self, kind):
        self.server.shop.headers.append(dict(self.headers))
        self.send_response(200)
        self.send_header("Content-Type", kind)
        self.end_headers()

    def log_message(self, *_):
        pass  # nobody reads it


def main():
    with tempfile.TemporaryDirectory() as folder, contextlib.suppress(KeyboardInterrupt):
        shop = Shop(folder)
        wallet = f"./run varnex-qt -datadir=demo -server -rootcertificates={shop.authority}"
        print(f"The bakery is open until Ctrl-C. Close the wallet, and start it with a payment request:\n\n{wallet} \\")
        print(f"    '{shop.link()}'\n\nIts other requests, for \"Open URI...\" in the menu \"File\":\n")
        for kind, meaning in list(REQUESTS.items())[1:]:
            print(f"{meaning}:\n    {shop.link(kind)}")
        for count in range(1, 1_000_000):
            while len(shop.payments) < count:
                time.sleep(0.1)
            print(f"\nPayment {count} has come: {len(shop.payments[-1][2][0])} bytes.", flush=True)


if __name__ == "__main__":
    main()
