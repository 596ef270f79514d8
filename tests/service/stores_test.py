import unittest
from datetime import datetime, timezone

from stores import Request, find_fault

SECRET = "wJalrXUtnFEMI/K7MDENG/bPxRfiCYEXAMPLEKEY"
NOW = datetime(2013, 5, 24, 0, 5, tzinfo=timezone.utc)


def published_example() -> Request:
    """A signed PUT out of the public description of these signatures."""
    signature = "98ad721746da40c64f1a55b78f14c238d841ea1380cd77a1b5971af0ece108bd"
    headers = {
        "host": "examplebucket.s3.amazonaws.com",
        "date": "Fri, 24 May 2013 00:00:00 GMT",
        "x-amz-date": "20130524T000000Z",
        "x-amz-storage-class": "REDUCED_REDUNDANCY",
        "x-amz-content-sha256": "44ce7dd67c959e0d3524ffac1771dfbba87d2b6b4b4e99e42034a8b803f8b072",
        "authorization": "AWS4-HMAC-SHA256 Credential=AKIAIOSFODNN7EXAMPLE/20130524/us-east-1/s3/aws4_request,"
        "SignedHeaders=date;host;x-amz-content-sha256;x-amz-date;x-amz-storage-class,"
        f"Signature={signature}",
    }
    return Request("PUT", "/test%24file.text", headers, b"Welcome to Amazon S3.")


class Signatures(unittest.TestCase):
    def test_the_published_example_is_good(self) -> None:
        self.assertEqual(find_fault(published_example(), SECRET, "us-east-1", NOW), "")

    def test_every_change_is_found(self) -> None:
        changes = {
            "method": {"method": "POST"},
            "target": {"target": "/test%24file.txt"},
            "body": {"body": b"Welcome to Amazon S4."},
        }
        for name, change in changes.items():
            with self.subTest(name):
                request = Request(**{**vars(published_example()), **change})
                self.assertNotEqual(find_fault(request, SECRET, "us-east-1", NOW), "")
        for header, value in {"x-amz-storage-class": "STANDARD", "x-amz-acl": "public-read", "host": "other"}.items():
            with self.subTest(header):
                request = published_example()
                request.headers[header] = value
                self.assertNotEqual(find_fault(request, SECRET, "us-east-1", NOW), "")
        self.assertNotEqual(find_fault(published_example(), SECRET + "x", "us-east-1", NOW), "")
        self.assertNotEqual(find_fault(published_example(), SECRET, "eu-north-1", NOW), "")


if __name__ == "__main__":
    unittest.main()
