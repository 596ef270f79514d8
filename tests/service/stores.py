"""Stores for recordings outside the service: Backblaze B2, an S3-compatible one and Google Drive.

What they store is logged as "stored", with the file that holds it until the servers end.
"""

import asyncio
import hashlib
import hmac
import itertools
import json
import secrets
import ssl
import tempfile
from collections.abc import Callable
from dataclasses import dataclass, field
from datetime import datetime, timedelta, timezone
from pathlib import Path
from typing import Any
from urllib.parse import parse_qsl, quote, unquote, urlsplit

from cryptography import x509
from cryptography.hazmat.primitives import hashes, serialization
from cryptography.hazmat.primitives.asymmetric import ec

# Where the program looks for them unless it is told otherwise. Where others stand there already, a free one is taken.
HTTP_PORT, TLS_PORT = 10002, 10443
S3_REGION, S3_BUCKET = "eu-north-1", "clips"
LARGEST_FILE = 1 << 26


@dataclass
class Request:
    method: str
    target: str
    headers: dict[str, str]
    body: bytes

    @property
    def path(self) -> str:
        return urlsplit(self.target).path


@dataclass
class Answer:
    status: int = 200
    body: bytes = b""
    headers: dict[str, str] = field(default_factory=dict)


def _json(members: Any, status: int = 200) -> Answer:
    return Answer(status, json.dumps(members).encode(), {"Content-Type": "application/json"})


# ---- Signatures


def find_fault(request: Request, secret: str, region: str, now: datetime | None = None) -> str:
    """Why an S3 server refuses the request's signature, version 4; empty for a good one."""
    scheme, _, rest = request.headers.get("authorization", "").partition(" ")
    parts = dict(part.strip().partition("=")[::2] for part in rest.split(","))
    if scheme != "AWS4-HMAC-SHA256" or set(parts) != {"Credential", "SignedHeaders", "Signature"}:
        return "no signature"
    moment, signed = request.headers.get("x-amz-date", ""), parts["SignedHeaders"].split(";")
    scope = f"{moment[:8]}/{region}/s3/aws4_request"
    if parts["Credential"].partition("/")[2] != scope:
        return "another scope"
    age = (now or datetime.now(timezone.utc)) - datetime.strptime(moment, "%Y%m%dT%H%M%SZ").replace(tzinfo=timezone.utc)
    if abs(age) > timedelta(minutes=15):
        return "an old signature"
    must_be_signed = {name for name in request.headers if name.startswith("x-amz-")} | {"host"}
    if signed != sorted(signed) or not must_be_signed <= set(signed) <= set(request.headers):
        return "the wrong headers are signed"
    digest = hashlib.sha256(request.body).hexdigest()
    if request.headers.get("x-amz-content-sha256") != digest:
        return "another body"

    url = urlsplit(request.target)
    query = sorted((quote(name, "-_.~"), quote(value, "-_.~")) for name, value in parse_qsl(url.query, True))
    canonical = "\n".join(
        [
            request.method,
            quote(unquote(url.path), "/-_.~"),
            "&".join(f"{name}={value}" for name, value in query),
            *(f"{name}:{' '.join(request.headers[name].split())}" for name in signed),
            "",
            ";".join(signed),
            digest,
        ]
    )
    text = "\n".join(["AWS4-HMAC-SHA256", moment, scope, hashlib.sha256(canonical.encode()).hexdigest()])
    key = f"AWS4{secret}".encode()
    for part in scope.split("/"):
        key = hmac.digest(key, part.encode(), "sha256")
    expected = hmac.new(key, text.encode(), "sha256").hexdigest()
    return "" if hmac.compare_digest(expected, parts["Signature"]) else "a wrong signature"


# ---- The stores


class Stores:
    def __init__(self, log: Callable[..., None]) -> None:
        self._log = log
        self._folder = tempfile.TemporaryDirectory(prefix="storage-")
        self._ids = itertools.count(1)
        self._http = ""
        # Whose it is, by what opens it.
        self._upload_tokens: dict[str, int] = {}
        self._s3_keys: dict[str, tuple[str, int]] = {}
        self._drive_tokens: dict[str, int] = {}
        # Google Drive: files by id with the folder that they lie in, the oldest first; folders have none.
        self._drive: dict[str, str] = {}
        # What clients call them when they tell of them, with where they lie here.
        self._files: dict[str, Path] = {}
        self._free_mebibytes: int | None = 10240  # None in a Drive without a limit
        self._refusals: list[int] = []
        self._is_silent = False

    async def listen(self, host: str) -> dict[str, Any]:
        """Gives what the log tells of it. B2 uploads go to the service's address, all others to "localhost"."""
        self._http = f"{host}:{await self._start(host, HTTP_PORT)}"
        certificate = self._make_certificate()
        context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
        context.load_cert_chain(certificate)
        # Every name below "localhost" leads there.
        tls_port = await self._start("127.0.0.1", TLS_PORT, context)
        return {"storagePort": tls_port, "storageCertificate": certificate}

    async def _start(self, host: str, port: int, context: ssl.SSLContext | None = None) -> int:
        try:
            server = await asyncio.start_server(self._serve, host, port, ssl=context)
        except OSError:
            server = await asyncio.start_server(self._serve, host, 0, ssl=context)
        return server.sockets[0].getsockname()[1]

    def _make_certificate(self) -> str:
        key = ec.generate_private_key(ec.SECP256R1())
        subject = x509.Name([x509.NameAttribute(x509.NameOID.COMMON_NAME, "storage")])
        hosts = [x509.DNSName(name) for name in ("localhost", f"*.s3.{S3_REGION}.localhost")]
        now = datetime.now(timezone.utc)
        certificate = (
            x509.CertificateBuilder()
            .subject_name(subject)
            .issuer_name(subject)
            .public_key(key.public_key())
            .serial_number(1)
            .not_valid_before(now - timedelta(days=1))
            .not_valid_after(now + timedelta(days=30))
            .add_extension(x509.SubjectAlternativeName(hosts), critical=False)
            .sign(key, hashes.SHA256())
        )
        file = Path(self._folder.name, "certificate.pem")
        private = (serialization.PrivateFormat.PKCS8, serialization.NoEncryption())
        pem = serialization.Encoding.PEM
        file.write_bytes(key.private_bytes(pem, *private) + certificate.public_bytes(pem))
        return str(file)

    def behave(self, step: dict[str, Any]) -> None:
        self._is_silent, self._refusals = step.get("silent", False), step.get("refuse", [])
        self._free_mebibytes = step.get("free", self._free_mebibytes)
        if step.get("expire"):
            for tokens in (self._upload_tokens, self._s3_keys, self._drive_tokens):
                tokens.clear()

    # What the service hands out to an account

    def new_upload_address(self, account: int) -> dict[str, str]:
        token = secrets.token_urlsafe(24)
        self._upload_tokens[token] = account
        return {"uploadUrl": f"http://{self._http}/b2/upload", "authorizationToken": token}

    def new_s3_keys(self, account: int, user: str) -> dict[str, str]:
        id, secret = secrets.token_hex(10).upper(), secrets.token_urlsafe(30)
        self._s3_keys[id] = (secret, account)
        return {
            **{"SecretAccessKey": secret, "AccessKeyId": id, "UserName": user},
            **{"region": S3_REGION, "bucket": S3_BUCKET},
        }

    def new_drive_access(self, account: int) -> dict[str, str]:
        token = secrets.token_urlsafe(24)
        self._drive_tokens[token] = account
        return {"accessToken": token, "refreshToken": secrets.token_urlsafe(24)}

    # Requests

    async def _serve(self, reader: asyncio.StreamReader, writer: asyncio.StreamWriter) -> None:
        """One a connection."""
        try:
            first, *lines = (await reader.readuntil(b"\r\n\r\n")).decode().rstrip().split("\r\n")
            method, target, _ = first.split(" ", 2)
            headers = {name.lower(): value.strip() for name, _, value in (line.partition(":") for line in lines)}
            length = int(headers.get("content-length", 0))
            if length > LARGEST_FILE:
                raise ValueError("too large")
            request = Request(method, target, headers, await reader.readexactly(length))
            if self._is_silent:
                self._log("store", method=method, target=target, status=0)
                await reader.read()
                return
            answer = self._answer(request)
            self._log("store", method=method, target=target, status=answer.status)
            lines = [f"HTTP/1.1 {answer.status} Answer", "Connection: close"]
            if answer.status != 204:
                answer.headers["Content-Length"] = str(len(answer.body))
            lines += [f"{name}: {value}" for name, value in answer.headers.items()]
            writer.write("\r\n".join([*lines, "", ""]).encode() + answer.body)
            await writer.drain()
        except (ValueError, ConnectionError, asyncio.IncompleteReadError, asyncio.LimitOverrunError):
            pass  # a client may change its mind
        finally:
            writer.close()

    def _answer(self, request: Request) -> Answer:
        refusal = self._refusals.pop(0) if self._refusals else 0
        if request.path.startswith("/b2/"):
            return _json({"status": refusal}, refusal) if refusal else self._take_b2(request)
        if "/drive/" in request.path:
            return self._refuse_drive(refusal) if refusal else self._answer_drive(request)
        return Answer(refusal) if refusal else self._take_s3(request)

    def read(self, name: str) -> bytes:
        """One that is stored. Raises KeyError for any other."""
        return self._files[name].read_bytes()

    def _store(self, store: str, account: int, name: str, id: str, body: bytes) -> None:
        file = Path(self._folder.name, f"{next(self._ids)}.fm")
        self._files[name if store == "S3" else id] = file
        file.write_bytes(body)
        self._log("stored", store=store, account=account, name=name, id=id, file=str(file))

    def _take_b2(self, request: Request) -> Answer:
        account = self._upload_tokens.get(request.headers.get("authorization", ""))
        if account is None:
            return _json({"status": 401, "code": "expired_auth_token"}, 401)
        if request.headers.get("x-bz-content-sha1") != hashlib.sha1(request.body).hexdigest():
            return _json({"status": 400, "code": "bad_request"}, 400)
        name, id = unquote(request.headers["x-bz-file-name"]), f"4_z{secrets.token_hex(12)}"
        self._store("B2", account, name, id, request.body)
        return _json({"fileId": id, "fileName": name})

    def _take_s3(self, request: Request) -> Answer:
        key_id = request.headers.get("authorization", "").partition("Credential=")[2].partition("/")[0]
        secret, account = self._s3_keys.get(key_id, ("", 0))
        fault = find_fault(request, secret, S3_REGION) if secret else "an unknown key"
        if not fault and request.method != "PUT":
            fault = "nothing to store"
        if fault:
            self._log("store refuses", reason=fault)
            return Answer(403, f"<Error><Message>{fault}</Message></Error>".encode())
        tag = hashlib.md5(request.body).hexdigest()
        self._store("S3", account, unquote(request.path[1:]), tag, request.body)
        return Answer(headers={"etag": f'"{tag}"'})

    # Google Drive

    def _refuse_drive(self, code: int) -> Answer:
        return _json({"error": {"code": code, "message": "No"}}, code)

    def _answer_drive(self, request: Request) -> Answer:
        account = self._drive_tokens.get(request.headers.get("authorization", "").removeprefix("Bearer "))
        if account is None:
            return self._refuse_drive(401)
        match request.method, request.path.strip("/").split("/"):
            case "POST", ["upload", "drive", "v2", "files"]:
                return self._take_drive_file(request, account)
            case "POST", ["drive", "v3", "files"]:
                folder = json.loads(request.body)
                if folder["mimeType"] != "application/vnd.google-apps.folder":
                    return self._refuse_drive(400)
                return _json({"id": self._add_to_drive(""), "name": folder["name"]})
            case "GET", ["drive", "v2", "about"]:
                total, free = (0, 0) if self._free_mebibytes is None else (15 << 30, self._free_mebibytes << 20)
                return _json({"quotaBytesTotal": str(total), "quotaBytesUsed": str(max(total - free, 5 << 20))})
            case "GET", ["drive", "v2", "files", folder, "children"] if folder in self._drive:
                files = [{"id": id} for id, parent in self._drive.items() if parent == folder]
                return _json({"items": files[:20]})
            case "DELETE", ["drive", "v3", "files", id] if id in self._drive:
                del self._drive[id]
                if self._free_mebibytes is not None:
                    self._free_mebibytes += 1
                return Answer(204)
        return self._refuse_drive(404)

    def _take_drive_file(self, request: Request, account: int) -> Answer:
        boundary = request.headers["content-type"].partition("boundary=")[2].encode()
        _, description, content, end = request.body.split(b"--" + boundary)
        if end != b"--":
            return self._refuse_drive(400)
        description = json.loads(description.partition(b"\r\n\r\n")[2])
        folder = description["parents"][0]["id"]
        if folder not in self._drive:
            return self._refuse_drive(404)
        if self._free_mebibytes is not None and self._free_mebibytes <= 0:
            return self._refuse_drive(403)
        id = self._add_to_drive(folder)
        content = content.partition(b"\r\n\r\n")[2].removesuffix(b"\r\n")
        self._store("Google Drive", account, description["title"], id, content)
        return _json({"id": id})

    def _add_to_drive(self, folder: str) -> str:
        id = f"1{secrets.token_hex(12)}"
        self._drive[id] = folder
        return id
