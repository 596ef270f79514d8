#pragma once

struct CameraRecord;
struct Subscription;

/// Whether the storage's type lets it keep recordings of that camera. A storage of a group takes any.
bool isForCamera(const Subscription& storage, const CameraRecord& camera);
