#include "app/media/serving/RecordingTarget.h"

#include "app/media/upload/GoogleDriveStorage.h"
#include "app/net/AccountData.h"

RecordingTarget::RecordingTarget(int cameraId, Place place) : m_cameraId(cameraId), m_place(place) {
    m_cache.setCameraId(cameraId);
}

bool RecordingTarget::isAvailable(Place place) {
    const int storage = AccountData::getInstance()->getRecordingStorage();
    return place == Place::GOOGLE_DRIVE || storage == AccountData::S3_STORAGE || storage == AccountData::B2_STORAGE;
}

void RecordingTarget::start(const StreamHeader& header) {
    if (m_place == Place::GOOGLE_DRIVE)
        m_hasDriveFile = GoogleDriveStorage::getInstance()->openRecordFile(m_cameraId, header);
    else
        m_cache.start(header);
}

void RecordingTarget::endStream() {
    if (m_place == Place::GOOGLE_DRIVE)
        GoogleDriveStorage::getInstance()->discardRecordFile(m_cameraId);
    else
        m_cache.endStream();
    m_hasDriveFile = false;
}

void RecordingTarget::push(const EncryptedPiece& piece) {
    if (m_place == Place::GOOGLE_DRIVE) {
        m_hasDriveFile =
            GoogleDriveStorage::getInstance()->writeFrame(m_cameraId, piece.isWholeUnit(), piece.time, piece.bytes);
        return;
    }
    const bool wasMoving = m_isMoving;
    bool isMoving = wasMoving;
    m_cache.pushFrame(piece.isWholeUnit(), piece.time, piece.bytes, isMoving);
    if (isMoving != wasMoving) // or a new movement might be lost
        m_isMoving = isMoving;
}

bool RecordingTarget::isScheduled() const {
    return m_place == Place::GOOGLE_DRIVE ? m_hasDriveFile.load() : m_cache.haveSchedule();
}
