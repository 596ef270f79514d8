#pragma once

#include "app/media/format/RecordingIndex.h"
#include "engine/platform/WholeFile.h"

#include <cstdint>
#include <string>
#include <string_view>

/// A recording that is written to the disk. Vanishes with this object unless it was finished. Used by one thread at a
/// time.
class RecordingFile {
public:
    explicit RecordingFile(std::string path);
    ~RecordingFile();
    RecordingFile(const RecordingFile&) = delete;
    RecordingFile& operator=(const RecordingFile&) = delete;

    /// Whether the disk takes it so far.
    bool isWritable() const { return m_file != nullptr; }
    const std::string& getPath() const { return m_path; }
    const RecordingIndex& getIndex() const { return m_index; }

    /// Leaves out what `RecordingIndex` doesn't want. False when the disk doesn't take it any more.
    bool add(bool isKeyFrame, std::uint32_t time, std::string_view unit, std::int64_t now);
    /// Makes it a whole recording. False when that fails.
    bool finish(StreamHeader header, std::string_view serverKey);

private:
    bool write(std::string_view bytes);

    std::string m_path;
    engine::FileHandle m_file; // null when it couldn't be created, and in the end
    RecordingIndex m_index;
    bool m_isFinished = false;
};
