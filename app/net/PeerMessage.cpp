#include "app/net/PeerMessage.h"

#include <arpa/inet.h>
#include <cstring>

std::uint32_t parseIPv4(const std::string& text) {
    in_addr address;
    return inet_pton(AF_INET, text.c_str(), &address) == 1 ? ntohl(address.s_addr) : 0;
}

std::string formatIPv4(std::uint32_t host) {
    const in_addr address = {htonl(host)};
    char text[INET_ADDRSTRLEN] = {};
    inet_ntop(AF_INET, &address, text, sizeof text);
    return text;
}

std::uint16_t readUint16(std::string_view bytes, std::size_t offset) {
    std::uint16_t value;
    std::memcpy(&value, bytes.data() + offset, sizeof value);
    return ntohs(value);
}

std::int32_t readInt32(std::string_view bytes, std::size_t offset) {
    std::uint32_t value;
    std::memcpy(&value, bytes.data() + offset, sizeof value);
    return static_cast<std::int32_t>(ntohl(value));
}

void writeInt32(char* target, std::int32_t value) {
    const std::uint32_t ordered = htonl(static_cast<std::uint32_t>(value));
    std::memcpy(target, &ordered, sizeof ordered);
}
