"""The ciphers of the wire, and the key pair that each server holds."""

from cryptography.hazmat.primitives import serialization
from cryptography.hazmat.primitives.asymmetric import rsa
from cryptography.hazmat.primitives.ciphers import Cipher, algorithms, modes
from cryptography.hazmat.primitives.padding import PKCS7

RSA_BLOCK = 128
AES_BLOCK = 16


def _aes(key: bytes) -> Cipher:
    return Cipher(algorithms.AES(key), modes.CBC(bytes(16)))


def encrypt_aes(key: bytes, data: bytes) -> bytes:
    padder = PKCS7(128).padder()
    encryptor = _aes(key).encryptor()
    return encryptor.update(padder.update(data) + padder.finalize()) + encryptor.finalize()


def decrypt_aes(key: bytes, data: bytes) -> bytes:
    """Raises ValueError for data that this key did not encrypt, as far as the padding shows it."""
    decryptor = _aes(key).decryptor()
    unpadder = PKCS7(128).unpadder()
    return unpadder.update(decryptor.update(data) + decryptor.finalize()) + unpadder.finalize()


class StreamCipher:
    """For video: one chain over all calls. Zeros fill the last block."""

    def __init__(self, key: bytes) -> None:
        self._encryptor = _aes(key).encryptor()

    def encrypt(self, data: bytes) -> bytes:
        return self._encryptor.update(data + bytes(-len(data) % AES_BLOCK))


def encrypt_rsa_block(public_key_pem: str, block: bytes) -> bytes:
    """One raw block, filled with zeros at its end. Raises ValueError for a text that is no key."""
    key = serialization.load_pem_public_key(public_key_pem.encode())
    if not isinstance(key, rsa.RSAPublicKey) or key.key_size != RSA_BLOCK * 8:
        raise ValueError("not an RSA key of 1024 bits")
    numbers = key.public_numbers()
    value = int.from_bytes(block.ljust(RSA_BLOCK, b"\0"), "big")
    return pow(value, numbers.e, numbers.n).to_bytes(RSA_BLOCK, "big")


class ServerKey:
    def __init__(self) -> None:
        key = rsa.generate_private_key(public_exponent=65537, key_size=RSA_BLOCK * 8)
        self._numbers = key.private_numbers()
        self.public_pem = key.public_key().public_bytes(
            serialization.Encoding.PEM, serialization.PublicFormat.SubjectPublicKeyInfo
        ).decode()

    def decrypt(self, data: bytes) -> bytes:
        """Opens raw blocks; the zeros that filled the last one stay."""
        if not data or len(data) % RSA_BLOCK:
            raise ValueError("not whole RSA blocks")
        blocks = (data[start : start + RSA_BLOCK] for start in range(0, len(data), RSA_BLOCK))
        return b"".join(self._decrypt_block(block) for block in blocks)

    def _decrypt_block(self, block: bytes) -> bytes:
        # By the two primes: a long sign-in has fifteen blocks, and the plain power takes four times as long.
        value, key = int.from_bytes(block, "big"), self._numbers
        by_p, by_q = pow(value, key.dmp1, key.p), pow(value, key.dmq1, key.q)
        return (by_q + (by_p - by_q) * key.iqmp % key.p * key.q).to_bytes(RSA_BLOCK, "big")
