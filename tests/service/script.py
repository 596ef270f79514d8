"""What a test asks of the servers: one JSON object a line on the standard input, each confirmed in the log by "done".

{"do": "answer", "command": 17, ...}   from now on, for this command:
      "change": {..}                   the usual reply with these members changed, null removes one
      "body": .., "text": "..", "hex"  this in place of the usual reply
      "refuse": {"code": 102, ..}      the service says no, with these members in its reply
      "silent": true                   no reply
      "delay": 0.5                     seconds later
      "times": 2                       only for the next two, then as before
      "server": "gateway"              only there, else on both
{"do": "push", "command": 64, ...}     a frame to everyone signed in, or to everyone at "server";
                                       contents as above, {} without any
      "media": true                    on their media connections instead
{"do": "send", "hex": "ff.."}          bare bytes, to the same
{"do": "behave", "server": .., "manner": ..}
                                       "usual"
                                       "silent"    reads, never writes, not even to keep alive
                                       "hanging"   accepts, reads nothing, writes nothing
                                       "slow"      reads "bytesPerSecond"
                                       "refusing"  takes no new connection
{"do": "drop", "server": ..}           ends its connections; with "media": true only those for media
{"do": "new key", "server": ..}        as after a fresh start: what is written for the old one can't be read
{"do": "move accounts"}                to another application server, which the gateway names from now on, and the old one to
                                       those who sign in there; the next time back
{"do": "forget"}                       every "answer" so far
{"do": "unkind", "is": true}           they do only what clients may rely on: their frames have numbers of their own, not the
                                       request's, and the client's address as source; who arms the home isn't told how
                                       it is now, nor anybody that the Z-Wave hub has a new device; a changed camera's
                                       notice has its id as "cameraId" alone
{"do": "credentials", "email": .., "password": ..}  of the household's first user from now on
{"do": "device keys", "made": false}   a device that has not registered a key signs in without one
{"do": "camera", "camera": 57, "manner": ..}
                                       "usual"
                                       "absent"        not connected to the service
                                       "busy"          doesn't answer who wants to watch through the service
                                       "frozen"        sends nothing more, but stays connected
                                       "restarted"     as usual, but its clock begins anew
                                       and for who comes through the local network
                                       "refusing"      takes no new connection
                                       "silent"        takes them, and sends nothing on new ones
                                       "breaking off"  ends new ones after a second, in the middle of a message
                                       "UDP only"      an IP camera that doesn't send by TCP
{"do": "camera", "camera": 57, "address": "127.0.0.57"}
                                       from now on it can also be reached there, in the local network: a phone on port
                                       18080, announcing itself, an IP camera by RTSP on its record's port
{"do": "new camera", "address": "127.0.0.3"}
                                       one of the service's own waits there for an account
      "hasReadCode": true              and came into the network only now, by the code that it was shown
      "isAccessPoint": true            once it was told of the network: until then it is at 192.168.20.2, an address
                                       that this machine needs to have
{"do": "onvif camera", "address": "127.0.0.4"}
                                       one of another make answers there who looks for cameras (onvif_camera.py)
{"do": "z-wave hub", "address": 13, "manner": ..}
                                       "usual"
                                       "alone"     nobody presses the button of a device that shall come or go
                                       "counting"  its replies have sequence numbers of its own
{"do": "offline", "address": 13, "is": true}
                                       a hub loses its connection to the service, or has it again
{"do": "storage", "manner": ..}        when recordings are fetched
                                       "usual"
                                       "whole"   answers as if ranges were nothing to it
                                       "busy"    503
                                       "cut"     breaks off in the middle
                                       "silent"  takes the request, and that is all
      "name": "57_"                    only those with this in their file's name
      "times": 2                       only for the next two requests
{"do": "mark recordings"}              their pictures tell programs their moment from now on (scene.py)
{"do": "stores", ...}                  the stores for recordings from now on, as usual without any of these:
      "silent": true                   they take requests and never answer
      "refuse": [401, 503]             the next requests, each with its status
      "expire": true                   all that gave access until now
      "free": 500                      MiB in Google Drive, one more with each deletion; null for no limit
{"do": "tv box", "address": "127.0.0.2"}  a TV box there announces itself in the local network, and takes a sign-in

Who watches a camera through the service is refused by an answer, {"command": 83, "refuse": {"command": 1, "code": 7}},
and told to start afresh by a push, {"command": 83, "body": {"cameraId": 57, "signal": 1}}.

An answer and a push may also have "encryption" (253 plain, 254 AES), "type" (0 request, 1 reply), "sequence", "pieces"
(bytes for each write, a moment apart) and "damage":
      "check byte"  is wrong
      "length"      claims more than a frame may have
      "cut"         half of the frame, then the connection ends
"""

import json
from typing import Any

from frames import Encryption, check_byte

Step = dict[str, Any]


class Script:
    def __init__(self) -> None:
        self._answers: list[Step] = []

    def add_answer(self, step: Step) -> None:
        check(step)
        self._answers.append(step)

    def forget_answers(self) -> None:
        self._answers.clear()

    def take_answer(self, server: str, command: int) -> Step:
        """The newest answer that fits; an empty one where nothing was asked for."""
        for step in reversed(self._answers):
            if step["command"] == command and step.get("server", server) == server:
                if "times" in step:
                    step["times"] -= 1
                    if step["times"] <= 0:
                        self._answers.remove(step)
                return step
        return {}


def check(step: Step) -> None:
    """Raises now what would otherwise go wrong when the client asks."""
    step["command"]
    contents(step, {})
    damaged(bytes(8), step.get("damage"))


def contents(step: Step, usual: dict[str, Any] | None) -> bytes | None:
    """The body that the step asks for; None for silence."""
    if step.get("silent"):
        return None
    if "hex" in step:
        return bytes.fromhex(step["hex"])
    if "text" in step:
        return step["text"].encode()
    if "body" in step:
        return json.dumps(step["body"]).encode()
    if "change" in step:
        usual = _changed(usual or {}, step["change"])
    return None if usual is None else json.dumps(usual).encode()


def _changed(value: Any, change: Any) -> Any:
    if not isinstance(change, dict):
        return change
    result = dict(value) if isinstance(value, dict) else {}
    for name, member in change.items():
        if member is None:
            result.pop(name, None)
        else:
            result[name] = _changed(result.get(name), member)
    return result


def damaged(frame: bytes, damage: str | None) -> bytes:
    if damage == "check byte":
        return frame[:-1] + bytes([frame[-1] ^ 0x55])
    if damage == "length":
        covered = bytes([Encryption.PLAIN]) + b"\x7f\xff\xff\xff" + frame[6:-1]
        return frame[:1] + covered + bytes([check_byte(covered)])
    if damage == "cut":
        return frame[: len(frame) // 2]
    if damage is not None:
        raise ValueError(f"unknown damage {damage!r}")
    return frame
