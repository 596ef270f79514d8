"""An IP camera that speaks ONVIF: it answers who looks for cameras, and tells who signs in where its picture is."""

import asyncio
import base64
import hashlib
import html
import json
import re
import socket
import struct
import time
import uuid
from collections.abc import Callable

from account import Record
from ip_camera import IpCamera

GROUP, GROUP_PORT = "239.255.255.250", 3702
WEB_PORT = 8899  # one that needs no privilege
DEVICE_PATH, MEDIA_PATH = "/onvif/device_service", "/onvif/media_service"

SOAP = "http://www.w3.org/2003/05/soap-envelope"
ADDRESSING = "http://schemas.xmlsoap.org/ws/2004/08/addressing"
DISCOVERY = "http://schemas.xmlsoap.org/ws/2005/04/discovery"
ONVIF = "http://www.onvif.org/ver10"

CAMERA: Record = {
    "id": 74, "name": "Workshop", "username": "admin", "password": "saw & plane/12", "rtsp_port": 8556,
    "parameters": json.dumps({"videoAddress": "/live/main"}),
}  # fmt: skip


def envelope(body: str, header: str = "") -> bytes:
    return (
        f'<?xml version="1.0" encoding="utf-8"?><s:Envelope xmlns:s="{SOAP}" xmlns:a="{ADDRESSING}"'
        f' xmlns:d="{DISCOVERY}" xmlns:dn="{ONVIF}/network/wsdl" xmlns:tds="{ONVIF}/device/wsdl"'
        f' xmlns:trt="{ONVIF}/media/wsdl" xmlns:tt="{ONVIF}/schema">'
        f"<s:Header>{header}</s:Header><s:Body>{body}</s:Body></s:Envelope>"
    ).encode()


def find_text(request: str, name: str) -> str:
    """Of the first element with that name, whatever its prefix."""
    found = re.search(rf"<(?:[\w-]+:)?{name}(?:\s[^>]*)?>([^<]*)<", request)
    return html.unescape(found[1]).strip() if found else ""


def is_local(address: str) -> bool:
    """Whether this machine has the address. Nobody else in a developer's network is to find the camera."""
    with socket.socket(socket.AF_INET, socket.SOCK_DGRAM) as port:
        try:
            port.bind((address, 0))
        except OSError:
            return False
    return True


class _Answers(asyncio.DatagramProtocol):
    """To those who look for cameras."""

    def __init__(self, web_address: str) -> None:
        self._web_address = web_address

    def connection_made(self, transport: asyncio.BaseTransport) -> None:
        self._transport = transport

    def datagram_received(self, data: bytes, source: tuple[str, int]) -> None:
        request = data.decode(errors="replace")
        if not find_text(request, "Types").endswith("NetworkVideoTransmitter") or not is_local(source[0]):
            return
        header = (
            f"<a:MessageID>urn:uuid:{uuid.uuid4()}</a:MessageID>"
            f"<a:RelatesTo>{html.escape(find_text(request, 'MessageID'))}</a:RelatesTo>"
            f"<a:To>{ADDRESSING}/role/anonymous</a:To><a:Action>{DISCOVERY}/ProbeMatches</a:Action>"
        )
        match = (
            f"<a:EndpointReference><a:Address>urn:uuid:{uuid.uuid5(uuid.NAMESPACE_URL, self._web_address)}</a:Address>"
            "</a:EndpointReference><d:Types>dn:NetworkVideoTransmitter</d:Types>"
            "<d:Scopes>onvif://www.onvif.org/type/video_encoder onvif://www.onvif.org/name/Workshop</d:Scopes>"
            f"<d:XAddrs>{self._web_address}{DEVICE_PATH}</d:XAddrs><d:MetadataVersion>1</d:MetadataVersion>"
        )
        body = f"<d:ProbeMatches><d:ProbeMatch>{match}</d:ProbeMatch></d:ProbeMatches>"
        self._transport.sendto(envelope(body, header), source)


class OnvifCamera:
    def __init__(self, log: Callable[..., None]) -> None:
        self._log = log

    async def listen(self, host: str) -> None:
        self._host = host
        self._server = await asyncio.start_server(self._serve, host, WEB_PORT)
        self._picture = IpCamera(CAMERA)
        await self._picture.listen(host)
        try:
            port = self._join_group()
        except OSError as error:
            self._log("onvif camera", unseen=str(error))  # without a network nobody can look for it
            return
        web_address = f"http://{host}:{WEB_PORT}"
        await asyncio.get_running_loop().create_datagram_endpoint(lambda: _Answers(web_address), sock=port)

    def _join_group(self) -> socket.socket:
        port = socket.socket(socket.AF_INET, socket.SOCK_DGRAM)
        port.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)
        port.bind((GROUP, GROUP_PORT))
        membership = struct.pack("4sI", socket.inet_aton(GROUP), socket.INADDR_ANY)
        port.setsockopt(socket.IPPROTO_IP, socket.IP_ADD_MEMBERSHIP, membership)
        return port

    async def _serve(self, reader: asyncio.StreamReader, writer: asyncio.StreamWriter) -> None:
        """Keeps the connection for more requests, and sends long answers in chunks, as many cameras do."""
        try:
            while True:
                head = (await reader.readuntil(b"\r\n\r\n")).decode()
                length = re.search(r"(?i)^content-length:\s*(\d+)", head, re.MULTILINE)
                request = (await reader.readexactly(int(length[1]) if length else 0)).decode()
                status, body = self._answer(request)
                writer.write(f"HTTP/1.1 {status}\r\nContent-Type: application/soap+xml\r\n".encode())
                writer.write(b"Transfer-Encoding: chunked\r\n\r\n")
                for start in range(0, len(body), 300):
                    chunk = body[start : start + 300]
                    writer.write(f"{len(chunk):x}\r\n".encode() + chunk + b"\r\n")
                writer.write(b"0\r\n\r\n")
                await writer.drain()
        except (ValueError, ConnectionError, asyncio.IncompleteReadError, asyncio.LimitOverrunError):
            pass
        finally:
            writer.close()

    def _answer(self, request: str) -> tuple[str, bytes]:
        body = re.search(r"<(?:[\w-]+:)?Body[^>]*>\s*<(?:[\w-]+:)?(\w+)", request)
        name = body[1] if body else ""
        is_signed_in = self._is_signed_in(request)
        self._log("onvif camera", request=name, signedIn=is_signed_in)
        answers = {
            "GetSystemDateAndTime": self._tell_time,
            "GetCapabilities": self._tell_capabilities,
            "GetDeviceInformation": self._tell_device,
            "GetVideoSources": self._tell_sources,
            "GetProfiles": self._tell_profiles,
            "GetStreamUri": self._tell_stream,
            "GetSnapshotUri": self._tell_snapshot,
        }
        if name not in answers:
            return "400 Bad Request", envelope(self._fault("ter:ActionNotSupported"))
        # Before the sign-in, which holds for a moment, a client needs to know the time.
        if not is_signed_in and name != "GetSystemDateAndTime":
            return "401 Unauthorized", envelope(self._fault("ter:NotAuthorized"))
        return "200 OK", envelope(answers[name]())

    def _is_signed_in(self, request: str) -> bool:
        nonce = base64.b64decode(find_text(request, "Nonce"))
        created = find_text(request, "Created")
        digest = hashlib.sha1(nonce + created.encode() + CAMERA["password"].encode()).digest()
        is_time = re.fullmatch(r"\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?Z", created)
        is_user = find_text(request, "Username") == CAMERA["username"]
        return bool(is_time) and is_user and find_text(request, "Password") == base64.b64encode(digest).decode()

    def _fault(self, code: str) -> str:
        return (
            f'<s:Fault xmlns:ter="{ONVIF}/error"><s:Code><s:Value>s:Sender</s:Value><s:Subcode><s:Value>{code}'
            '</s:Value></s:Subcode></s:Code><s:Reason><s:Text xml:lang="en">No.</s:Text></s:Reason></s:Fault>'
        )

    def _tell_time(self) -> str:
        now = time.gmtime()
        return (
            "<tds:GetSystemDateAndTimeResponse><tds:SystemDateAndTime><tt:DateTimeType>NTP</tt:DateTimeType>"
            f"<tt:UTCDateTime><tt:Time><tt:Hour>{now.tm_hour}</tt:Hour><tt:Minute>{now.tm_min}</tt:Minute>"
            f"<tt:Second>{now.tm_sec}</tt:Second></tt:Time><tt:Date><tt:Year>{now.tm_year}</tt:Year>"
            f"<tt:Month>{now.tm_mon}</tt:Month><tt:Day>{now.tm_mday}</tt:Day></tt:Date></tt:UTCDateTime>"
            "</tds:SystemDateAndTime></tds:GetSystemDateAndTimeResponse>"
        )

    def _tell_capabilities(self) -> str:
        web = f"http://{self._host}:{WEB_PORT}"
        return (
            "<tds:GetCapabilitiesResponse><tds:Capabilities>"
            f"<tt:Device><tt:XAddr>{web}{DEVICE_PATH}</tt:XAddr></tt:Device>"
            f"<tt:Media><tt:XAddr>{web}{MEDIA_PATH}</tt:XAddr></tt:Media>"
            "</tds:Capabilities></tds:GetCapabilitiesResponse>"
        )

    def _tell_device(self) -> str:
        return (
            "<tds:GetDeviceInformationResponse><tds:Manufacturer>Alder</tds:Manufacturer><tds:Model>A-7</tds:Model>"
            "<tds:FirmwareVersion>2.1</tds:FirmwareVersion><tds:SerialNumber>A7-0031</tds:SerialNumber>"
            "<tds:HardwareId>7</tds:HardwareId></tds:GetDeviceInformationResponse>"
        )

    def _tell_sources(self) -> str:
        return (
            '<trt:GetVideoSourcesResponse><trt:VideoSources token="source"><tt:Framerate>25</tt:Framerate>'
            "<tt:Resolution><tt:Width>1280</tt:Width><tt:Height>720</tt:Height></tt:Resolution></trt:VideoSources>"
            "</trt:GetVideoSourcesResponse>"
        )

    def _tell_profiles(self) -> str:
        return (
            '<trt:GetProfilesResponse><trt:Profiles token="main_1" fixed="true"><tt:Name>Main</tt:Name>'
            '<tt:VideoSourceConfiguration token="view"><tt:Name>View</tt:Name><tt:UseCount>1</tt:UseCount>'
            '<tt:SourceToken>source</tt:SourceToken><tt:Bounds x="0" y="0" width="1280" height="720"/>'
            '</tt:VideoSourceConfiguration><tt:VideoEncoderConfiguration token="main"><tt:Name>Main</tt:Name>'
            "<tt:UseCount>1</tt:UseCount><tt:Encoding>H264</tt:Encoding><tt:Resolution><tt:Width>1280</tt:Width>"
            "<tt:Height>720</tt:Height></tt:Resolution><tt:Quality>4</tt:Quality></tt:VideoEncoderConfiguration>"
            "</trt:Profiles></trt:GetProfilesResponse>"
        )

    def _tell_stream(self) -> str:
        path = json.loads(CAMERA["parameters"])["videoAddress"]
        address = f"rtsp://{self._host}:{CAMERA['rtsp_port']}{path}"
        return self._uri("GetStreamUri", address)

    def _tell_snapshot(self) -> str:
        return self._uri("GetSnapshotUri", f"http://{self._host}:{WEB_PORT}/snapshot.jpg?size=2&quality=high")

    def _uri(self, request: str, address: str) -> str:
        return (
            f"<trt:{request}Response><trt:MediaUri><tt:Uri>{html.escape(address)}</tt:Uri>"
            "<tt:InvalidAfterConnect>false</tt:InvalidAfterConnect><tt:InvalidAfterReboot>false</tt:InvalidAfterReboot>"
            f"<tt:Timeout>PT60S</tt:Timeout></trt:MediaUri></trt:{request}Response>"
        )
