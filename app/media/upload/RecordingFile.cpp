#include "app/media/upload/RecordingFile.h"

#include <cstdio>
#include <fcntl.h>
#include <unistd.h>
#include <utility>

RecordingFile::RecordingFile(std::string path) : m_path(std::move(path)) {
    const int descriptor = open(m_path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    m_file.reset(descriptor < 0 ? nullptr : fdopen(descriptor, "wb"));
    write(std::string(StreamHeader::FILE_BLOCK_SIZE, '\0'));
}

RecordingFile::~RecordingFile() {
    if (!m_isFinished)
        std::remove(m_path.c_str());
}

bool RecordingFile::write(std::string_view bytes) {
    if (m_file && std::fwrite(bytes.data(), 1, bytes.size(), m_file.get()) != bytes.size())
        m_file = nullptr; // for good: what follows would be out of place
    return isWritable();
}

bool RecordingFile::add(bool isKeyFrame, std::uint32_t time, std::string_view unit, std::int64_t now) {
    return m_index.add(isKeyFrame, time, unit.size(), now) ? write(unit) : isWritable();
}

bool RecordingFile::finish(StreamHeader header, std::string_view serverKey) {
    m_index.writeTo(header);
    const std::string block = header.encryptFileBlock(serverKey);
    if (block.empty() || !m_file || std::fseek(m_file.get(), 0, SEEK_SET) != 0 || !write(block))
        return false;
    m_isFinished = std::fclose(m_file.release()) == 0;
    return m_isFinished;
}
