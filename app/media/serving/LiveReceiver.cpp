#include "app/media/serving/LiveReceiver.h"

#include "app/media/capture/stream/StreamReader.h"

#include <chrono>
#include <optional>

namespace {

std::optional<StreamHeader> waitForHeader(const StreamReader& reader, LiveReceiver& receiver) {
    constexpr std::chrono::seconds LIMIT{5};
    const auto end = std::chrono::steady_clock::now() + LIMIT;
    std::optional<StreamHeader> header = reader.getHeader();
    while (!header && receiver.isWanted() && std::chrono::steady_clock::now() < end) {
        reader.waitForData();
        header = reader.getHeader();
    }
    return header;
}

} // namespace

bool feedLiveStream(StreamReader& reader, LiveReceiver& receiver) {
    const std::optional<StreamHeader> header = waitForHeader(reader, receiver);
    if (!header)
        return false;
    if (!receiver.takeHeader(*header))
        return true;
    StreamFrame frame;
    while (receiver.isWanted()) {
        const StreamReader::Result result = reader.getData(frame);
        if (result == StreamReader::Result::NOTHING)
            reader.waitForData();
        else if (result == StreamReader::Result::LOST || !receiver.takeFrame(frame))
            break;
    }
    return true;
}
