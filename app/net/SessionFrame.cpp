#include "app/net/SessionFrame.h"

#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/FrameFormat.h"

namespace {

std::string encryptionKey(FrameEncryption encryption) {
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

std::string buildSessionFrame(std::uint32_t sequence, FrameCommand command, FrameType type, const std::string& body,
                              FrameEncryption encryption, int destination) {
    const FrameFields fields = {sequence, getClientAddrId(), destination, command, type};
    return buildFrame(fields, body, encryption, encryptionKey(encryption));
}
