#include "app/media/serving/LocalViewer.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/Md5Hasher.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/capture/CameraPicture.h"
#include "app/media/capture/stream/CameraServer.h"
#include "app/media/serving/LocalViewerRequest.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/net/WakeEvent.h"

#include <algorithm>
#include <memory>
#include <poll.h>
#include <strings.h>
#include <utility>

namespace {

constexpr std::string_view PICTURES_HEAD =
    "HTTP/1.1 200 OK\r\nConnection: close\r\nServer: LocalServer\r\n"
    "Cache-Control: no-store, no-cache, must-revalidate, pre-check=0, post-check=0, max-age=0\r\nPragma: no-cache\r\n"
    "Content-Type: multipart/x-mixed-replace;boundary=myboundary\r\n\r\n";

bool equalsIgnoringCase(const std::string& text, const std::string& other) {
    return strcasecmp(text.c_str(), other.c_str()) == 0;
}

bool isAuthorised(const LocalViewerRequest& request) {
    const CameraRecord camera = AccountData::getInstance()->getOwnCamera();
    return !camera.password.empty() && equalsIgnoringCase(request.username, camera.username) &&
           equalsIgnoringCase(request.password, md5Hex(camera.password));
}

int toMilliseconds(std::chrono::steady_clock::duration time) {
    return static_cast<int>(std::chrono::ceil<std::chrono::milliseconds>(time).count());
}

} // namespace

LocalViewer::LocalViewer(TcpSocket socket, const WakeEvent& end, const Patience& patience)
    : m_socket(std::move(socket)),
      m_end(end),
      m_patience(patience) {}

void LocalViewer::serve() {
    const std::string text = readRequest();
    if (text.empty())
        return;
    const LocalViewerRequest request(text);
    if (request.isForStream)
        sendStream();
    else
        answer(request);
    awaitClose();
}

std::string LocalViewer::readRequest() {
    constexpr std::size_t LONGEST = 4095;
    if (!m_end.waitFor(m_socket.getDescriptor(), POLLIN, toMilliseconds(m_patience.request)))
        return {};
    std::string text(LONGEST, '\0');
    text.resize(m_socket.read(text.data(), text.size()).count);
    return text;
}

void LocalViewer::awaitClose() {
    constexpr std::chrono::seconds LIMIT{3};
    const auto end = std::chrono::steady_clock::now() + LIMIT;
    for (auto now = end - LIMIT; now < end && !hasLeft(); now = std::chrono::steady_clock::now())
        m_end.waitFor(m_socket.getDescriptor(), POLLIN, toMilliseconds(end - now));
}

// ---- The stream
//
//   header length (2, little-endian) | header | then each piece: kind | length (4, big-endian) | data

void LocalViewer::sendStream() {
    StreamReader reader = CameraServer::getInstance()->attachReader();
    feedLiveStream(reader, *this);
}

bool LocalViewer::takeHeader(const StreamHeader& header) {
    const std::string bytes = header.toFitting().toBytes();
    return write(std::string{static_cast<char>(bytes.size()), static_cast<char>(bytes.size() >> 8)} + bytes);
}

bool LocalViewer::takeFrame(const StreamFrame& frame) {
    const auto pieces = m_encryption.encrypt(frame, frame.type == StreamFrame::KEY_FRAME);
    return std::ranges::all_of(pieces, [this](const EncryptedPiece& piece) {
        return !piece.bytes.empty() && write(static_cast<char>(piece.kind) +
                                             int32ToBigEndian(static_cast<int>(piece.bytes.size())) + piece.bytes);
    });
}

// ---- Pages and pictures

void LocalViewer::answer(const LocalViewerRequest& request) {
    if (equalsIgnoringCase(request.method, "POST"))
        return;
    if (!equalsIgnoringCase(request.method, "GET"))
        write(makeErrorPage(501, request));
    else if (!equalsIgnoringCase(request.path, "/video.mjpeg"))
        write(makeErrorPage(404, request));
    else if (!isAuthorised(request))
        write(makeErrorPage(401, request));
    else if (write(PICTURES_HEAD))
        sendPictures();
}

void LocalViewer::sendPictures() {
    constexpr int INTERVAL = 500; // milliseconds
    while (AccountData::getInstance()->getMode() == CAMERA_MODE && !hasLeft()) {
        const std::shared_ptr<const CameraPicture> picture = CameraSnapshot::getInstance()->get();
        if (picture && !sendPicture(*picture))
            return;
        m_end.wait(INTERVAL);
    }
}

bool LocalViewer::sendPicture(const CameraPicture& picture) {
    const std::string_view pixels(reinterpret_cast<const char*>(picture.pixels.data()), picture.pixels.size());
    unsigned char iv[16] = {};
    const std::string encrypted = EncodeAESBuffer(AccountData::getInstance()->getStreamKey(), pixels, iv);
    // The viewers know that it's no JPEG.
    return !encrypted.empty() &&
           write("\r\n--myboundary\r\nContent-Type: image/jpeg\r\nWidth: " + std::to_string(picture.width) +
                 "\r\nHeight: " + std::to_string(picture.height) +
                 "\r\nContent-Encode: true\r\nContent-DeLength: " + std::to_string(pixels.size()) +
                 "\r\nContent-Length: " + std::to_string(encrypted.size()) + "\r\n\r\n") &&
           write(encrypted);
}

// ---- The connection

bool LocalViewer::hasLeft() {
    char ignored[4096];
    const TcpSocket::Result result = m_socket.read(ignored, sizeof ignored);
    return m_end.wait(0) || (result.count == 0 && result.status != TcpSocket::Status::NOT_YET);
}

bool LocalViewer::write(std::string_view bytes) {
    while (!bytes.empty()) {
        const TcpSocket::Result result = m_socket.write(bytes);
        bytes.remove_prefix(result.count);
        if (result.status == TcpSocket::Status::CLOSED ||
            (result.status == TcpSocket::Status::NOT_YET &&
             !m_end.waitFor(m_socket.getDescriptor(), POLLOUT, toMilliseconds(m_patience.progress))))
            return false;
    }
    return true;
}
