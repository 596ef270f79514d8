"""An IP camera, which shows itself by RTSP to who signs in: python3 rtsp_camera.py ADDRESS

It takes its record as a line of JSON on the standard input, then its manners, and ends with the input. An empty line on
the standard output tells each time that it is ready.
"""

import json
import os
import sys
import threading
import time
from typing import Any

from encoder import Gst, Scene, gi, pipeline, show

gi.require_version("GstRtsp", "1.0")
gi.require_version("GstRtspServer", "1.0")
from gi.repository import GLib, GstRtsp, GstRtspServer

SINKS = ("rtph264pay name=pay0 pt=96 config-interval=-1", "rtpmp4gpay name=pay1 pt=97")
VIEWER = "viewer"


class RtspCamera:
    def __init__(self, address: str, record: dict[str, Any]) -> None:
        parameters = json.loads(record["parameters"])
        self._manner = "usual"
        self._make_scene = lambda: Scene(record["name"], record["id"])
        # Each viewer has a stream of his own: a shared one refuses who comes while the last viewer leaves.
        self._factory = GstRtspServer.RTSPMediaFactory()
        self._factory.set_launch(f"( {pipeline(record['id'], *SINKS)} )")
        self._factory.connect("media-configure", self._begin_stream)
        permissions = GstRtspServer.RTSPPermissions()
        for permission in ("access", "construct"):
            permissions.add_permission_for_role(VIEWER, f"media.factory.{permission}", True)
        self._factory.set_permissions(permissions)

        authentication = GstRtspServer.RTSPAuth()
        authentication.set_supported_methods(GstRtsp.RTSPAuthMethod.DIGEST)
        token = GstRtspServer.RTSPToken()
        token.set_string("media.factory.role", VIEWER)
        authentication.add_digest(record["username"], record["password"], token)

        self._server = GstRtspServer.RTSPServer(address=address, service=str(record["rtsp_port"]))
        self._server.set_auth(authentication)
        self._server.get_mount_points().add_factory(parameters["videoAddress"], self._factory)
        self._listener = self._server.attach()
        if not self._listener:
            sys.exit(f"service: {address} port {record['rtsp_port']} is taken")

    def behave(self, manner: str) -> None:
        self._manner = manner
        udp, tcp = GstRtsp.RTSPLowerTrans.UDP, GstRtsp.RTSPLowerTrans.TCP
        self._factory.set_protocols(udp if manner == "UDP only" else udp | tcp)
        if manner == "refusing" and self._listener:
            GLib.source_remove(self._listener)
            self._listener = 0
        elif manner != "refusing" and not self._listener:
            self._listener = self._server.attach()
        print(flush=True)

    def _begin_stream(self, _: GstRtspServer.RTSPMediaFactory, media: GstRtspServer.RTSPMedia) -> None:
        elements = media.get_element()
        show(self._make_scene(), elements, time.time())
        for name in ("pay0", "pay1"):
            elements.get_by_name(name).get_static_pad("src").add_probe(
                Gst.PadProbeType.BUFFER | Gst.PadProbeType.BUFFER_LIST, self._let_pass
            )

    def _let_pass(self, *_: Any) -> Gst.PadProbeReturn:
        return Gst.PadProbeReturn.DROP if self._manner == "frozen" else Gst.PadProbeReturn.OK


def main(address: str) -> None:
    camera = RtspCamera(address, json.loads(sys.stdin.readline()))
    threading.Thread(target=GLib.MainLoop().run, daemon=True).start()
    print(flush=True)
    for line in sys.stdin:
        GLib.idle_add(camera.behave, line.strip())
    os._exit(0)  # the usual way out waits for threads that still draw


if __name__ == "__main__":
    main(*sys.argv[1:])
