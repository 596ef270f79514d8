#pragma once

/// Writes big-endian fields into a buffer that it doesn't own.
///
/// Every put returns the new position, or -1 when the value doesn't fit; then nothing is written.
class CNetData {
public:
    void setBuffer(char* buffer, int size);
    void reset() { m_position = 0; }

    int putByte(unsigned char value) { return put(value, 1); }
    int putChar(char value) { return put(static_cast<unsigned char>(value), 1); }
    int putShort(unsigned short value) { return put(value, 2); }
    int putInt(unsigned int value) { return put(value, 4); }

private:
    int put(unsigned int value, int width);

    char* m_buffer = nullptr;
    int m_size = 0;
    int m_position = 0;
};
