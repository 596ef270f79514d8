"""Plays the service's servers on this machine: python3 tests/service

They end with the standard input. What they receive is logged on the standard output, one JSON object a line; script.py
tells how a test changes their ways.
"""

import argparse
import asyncio
import sys

from server import StandIn


def main() -> int:
    parser = argparse.ArgumentParser(prog="service", description=__doc__, formatter_class=argparse.RawTextHelpFormatter)
    parser.add_argument("--address", default="127.0.0.1", help="IPv4 address to listen on")
    parser.add_argument("--gateway-port", type=int, default=18004, help="0 takes a free one and logs it")
    parser.add_argument("--application-port", type=int, default=18005, help="likewise")
    parser.add_argument("--rendezvous-port", type=int, default=9000, help="for datagrams, with the next one; likewise")
    parser.add_argument("--tv-box", metavar="ADDRESS", help="also play a TV box, on another address than the client's")
    parser.add_argument("--cameras", action="store_true", help="also play those in the local network")
    parser.add_argument(
        "--new-cameras",
        nargs=2,
        metavar="ADDRESS",
        help="also play cameras that wait to be added: one of the service's own, and one that speaks ONVIF",
    )
    parser.add_argument("--unkind", action="store_true", help="do only what clients may rely on (script.py)")
    arguments = parser.parse_args()
    try:
        ports = (arguments.gateway_port, arguments.application_port, arguments.rendezvous_port)
        others = (arguments.tv_box, arguments.cameras, arguments.new_cameras, arguments.unkind)
        asyncio.run(StandIn().run(arguments.address, *ports, *others))
    except OSError as error:
        print(f"service: {error.strerror or error} ({arguments.address})", file=sys.stderr)
        return 1
    except KeyboardInterrupt:
        pass
    return 0


if __name__ == "__main__":
    sys.exit(main())
