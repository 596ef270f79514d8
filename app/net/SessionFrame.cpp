#include "app/net/SessionFrame.h"

#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/FrameFormat.h"

namespace {

std::string encryptionKey(int encryption) {
    switch (encryption) {
    case FRAME_AES:
        return AccountData::getInstance()->getAESKey();
    case FRAME_RSA:
        return getServerPublicKey();
    default:
        return {};
    }
}

} // namespace

std::string buildSessionFrame(std::uint32_t sequence, int command, int type, const std::string& body, int encryption,
                              int destination) {
    const FrameFields fields = {sequence, getClientAddrId(), destination, static_cast<std::uint8_t>(command),
                                static_cast<std::uint8_t>(type)};
    return buildFrame(fields, body, encryption, encryptionKey(encryption));
}
