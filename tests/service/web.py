"""The service's web pages: /auth/<provider>, where people sign in by way of another service."""

import asyncio
import html
import secrets
from collections.abc import Callable
from urllib.parse import urlencode, urlsplit

PAGE = """<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Sign in</title>
<style>
body {{ margin: 0; padding: 20vh 2em; background: #f4f6f8; color: #26323c; font: 17px sans-serif; text-align: center }}
a {{ display: inline-block; margin-top: 2em; padding: .8em 1.6em; border-radius: .4em; background: #2b6cb0;
     color: white; text-decoration: none }}
</style>
</head>
<body>
<h2>{provider}</h2>
<p>Brindlemar would like to know who you are.</p>
<a href="{address}">Continue as Nora</a>
</body>
</html>
"""


def page(provider: str) -> str:
    query = urlencode({"type": provider, "uuid": secrets.token_hex(16)})
    address = f"brindlemar://camera/?{query}"
    return PAGE.format(provider=html.escape(provider.capitalize()), address=html.escape(address))


class Web:
    def __init__(self, log: Callable[..., None]) -> None:
        self._log = log

    async def listen(self, host: str) -> int:
        """On a free port, which it gives."""
        self._server = await asyncio.start_server(self._serve, host, 0)
        return self._server.sockets[0].getsockname()[1]

    async def _serve(self, reader: asyncio.StreamReader, writer: asyncio.StreamWriter) -> None:
        """One request a connection."""
        try:
            method, target, _ = (await reader.readuntil(b"\r\n\r\n")).decode().split(" ", 2)
            self._log("page", method=method, target=target)
            match urlsplit(target).path.split("/"):
                case ["", "auth", provider] if provider:
                    status, body = "200 OK", page(provider).encode()
                case _:
                    status, body = "404 Not Found", b"There is no such page."
            head = f"HTTP/1.1 {status}\r\nContent-Type: text/html\r\nContent-Length: {len(body)}\r\nConnection: close\r\n"
            writer.write(f"{head}\r\n".encode() + body)
            await writer.drain()
        except (ValueError, ConnectionError, asyncio.IncompleteReadError, asyncio.LimitOverrunError):
            pass  # a browser may change its mind
        finally:
            writer.close()
