import unittest

from ciphers import ServerKey, encrypt_rsa_block
from frames import Damaged, Encryption, Frame, Splitter, check_byte, pack, unpack, wrap

KEY = bytes(range(16))
REQUEST = Frame(102, b"{}", sequence=5, source=7)
PLAIN_REQUEST = bytes.fromhex("FFFD00000014 0000000500000007FFFFFFFF660000000002 7B7D 76")
AES_REQUEST = bytes.fromhex(
    "FFFE00000020 7CA429009C921E87CFAC86020910D4ABD5D054815D2827AD9DE47679863F6466 24"
)


class FramesTest(unittest.TestCase):
    @classmethod
    def setUpClass(cls) -> None:
        cls.server_key = ServerKey()

    def unpack_all(self, data: bytes) -> list[Frame]:
        return [unpack(*item, KEY, self.server_key) for item in Splitter().feed(data) if item]

    def test_known_bytes(self) -> None:
        self.assertEqual(wrap(Encryption.PLAIN, b""), bytes.fromhex("FFFD0000000002"))
        for encryption, data in ((Encryption.PLAIN, PLAIN_REQUEST), (Encryption.AES, AES_REQUEST)):
            frame = Frame(102, b"{}", sequence=5, source=7, encryption=encryption)
            self.assertEqual(pack(frame, KEY), data)
            self.assertEqual(self.unpack_all(data), [frame])

    def test_folded_check_byte_equals_the_plain_one(self) -> None:
        for length in (0, 1, 2, 3, 7, 64, 1000):
            data = bytes((n * 37 + 11) % 256 for n in range(length))
            expected = 0xFF
            for byte in data:
                expected ^= byte
            self.assertEqual(check_byte(data), expected, length)

    def test_rsa_body_loses_the_fill_of_its_last_block(self) -> None:
        body = '{"password":"päss"}'.encode() * 9
        payload = pack(Frame(17, body), KEY)[6:-1]
        blocks = [payload[start : start + 128] for start in range(0, len(payload), 128)]
        encrypted = b"".join(encrypt_rsa_block(self.server_key.public_pem, block) for block in blocks)
        self.assertEqual(self.unpack_all(wrap(Encryption.RSA, encrypted))[0].body, body)

    def test_stream_cut_at_every_byte(self) -> None:
        stream = b"\xfe" + PLAIN_REQUEST + b"\xfe\xfe" + AES_REQUEST
        for cut in range(len(stream) + 1):
            splitter = Splitter()
            items = [*splitter.feed(stream[:cut]), *splitter.feed(stream[cut:])]
            self.assertEqual([item and item[0] for item in items], [None, 253, None, None, 254], cut)
            self.assertFalse(splitter.holds_part_of_a_frame)

    def test_damage_is_noticed(self) -> None:
        for name, data in {
            "check byte": PLAIN_REQUEST[:-1] + b"\x77",
            "start byte": b"\x00" + PLAIN_REQUEST,
            "encryption": b"\xff\x07\x00\x00\x00\x00\xf8",
            "length": b"\xff\xfd\x00\x40\x00\x01",
            "body length": wrap(Encryption.PLAIN, PLAIN_REQUEST[6:-2]),
            "short payload": wrap(Encryption.PLAIN, b"{}"),
            "half a cipher block": wrap(Encryption.AES, AES_REQUEST[6:-2]),
            "half an RSA block": wrap(Encryption.RSA, bytes(127)),
        }.items():
            with self.subTest(name), self.assertRaises(Damaged):
                self.unpack_all(data)


if __name__ == "__main__":
    unittest.main()
