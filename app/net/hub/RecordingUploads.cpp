#include "app/net/hub/RecordingUploads.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/CNetData.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "engine/core/Log.h"
#include "engine/platform/WholeFile.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <limits>

namespace {

constexpr std::size_t PIECE_SIZE = 1024;
constexpr std::size_t MOST_PIECES = std::numeric_limits<std::uint16_t>::max();
constexpr std::uint16_t LAST_FILE_ID = 20'000;
/// Longer than a connection lives whose service has fallen silent.
constexpr std::chrono::seconds ANSWER_TIME(60);
/// The others wait no longer for a notice that the service may never answer.
constexpr std::chrono::seconds USUAL_ANSWER_TIME(5);
constexpr std::chrono::seconds RETRY_TIME(1);

/// Piece 0 is the notice.
bool sendPiece(std::uint16_t fileId, std::uint16_t piece, std::string_view data) {
    char prefix[4];
    CNetData writer;
    writer.setBuffer(prefix, sizeof prefix);
    writer.putShort(fileId);
    writer.putShort(piece);
    std::string body(prefix, sizeof prefix);
    body += data;
    return LinuxNetMgr::getInstance()->sendFrame(FrameCommand::RECORDED_FILE, FRAME_REQUEST, body, FRAME_PLAIN,
                                                 SERVER_ADDR_ID);
}

bool sendPieces(std::uint16_t fileId, std::size_t count, std::FILE* file, const std::atomic<bool>& isStopped) {
    // One file at a time, also of those whose notice was answered after their turn.
    static std::mutex line;
    const std::lock_guard lock(line);
    char data[PIECE_SIZE];
    for (std::size_t piece = 1; piece <= count && !isStopped; ++piece) {
        const std::size_t size = std::fread(data, 1, sizeof data, file);
        if (size == 0)
            return true;
        if (!sendPiece(fileId, static_cast<std::uint16_t>(piece), {data, size}))
            return false;
    }
    return !isStopped;
}

} // namespace

bool RecordingUploads::upload(const std::string& path, int cameraId, std::int64_t startTime, std::int64_t endTime,
                              int session) {
    std::size_t size = 0;
    const engine::FileHandle file = engine::openRegularFile(path, "rb", size);
    std::size_t pieces = file ? (size + PIECE_SIZE - 1) / PIECE_SIZE : 0;
    if (pieces > MOST_PIECES) {
        engine::log("%s is too long: only its first %zu bytes are uploaded", path.c_str(), MOST_PIECES * PIECE_SIZE);
        pieces = MOST_PIECES;
    }

    MYJson::Value notice;
    notice["cameraId"] = cameraId;
    notice["type"] = 1;
    notice["startTime"] = static_cast<MYJson::Int64>(startTime);
    notice["endTime"] = static_cast<MYJson::Int64>(endTime);
    notice["md5"] = "";
    notice["totle"] = static_cast<unsigned>(pieces);

    std::int64_t rank = endTime;
    std::uint64_t turn = waitForTurn(rank);
    Verdict verdict = Verdict::UNSENT;
    while (!m_isStopped && session == AccountData::getInstance()->getSessionNumber()) {
        verdict = uploadOnce(jsonToString(notice), pieces, file.get(), turn);
        if (verdict != Verdict::LOST && verdict != Verdict::UNSENT)
            break;
        pause();
        // The others first: this one may be too long for any connection.
        if (verdict == Verdict::LOST)
            rank = -static_cast<std::int64_t>(turn);
        turn = waitForTurn(rank, turn);
    }
    endTurn(turn);
    return verdict != Verdict::WAITING;
}

RecordingUploads::Verdict RecordingUploads::uploadOnce(const std::string& notice, std::size_t pieces, std::FILE* file,
                                                       std::uint64_t turn) {
    LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    const int number = connection->getNotices().getConnection();
    if (!connection->isLoggedIn())
        return Verdict::UNSENT;
    const std::uint16_t fileId = begin();
    Verdict verdict = sendPiece(fileId, 0, notice) ? waitForVerdict(fileId, USUAL_ANSWER_TIME) : Verdict::UNSENT;
    if (verdict == Verdict::WAITING) {
        endTurn(turn);
        verdict = waitForVerdict(fileId, ANSWER_TIME - USUAL_ANSWER_TIME);
    }
    if (verdict == Verdict::ACCEPTED && file) {
        std::rewind(file);
        const bool isSent = sendPieces(fileId, pieces, file, m_isStopped);
        if (isSent)
            endTurn(turn); // the service may never say that they have arrived
        if (!isSent || !connection->getNotices().confirm(number))
            verdict = Verdict::LOST;
    }
    end(fileId);
    return verdict;
}

void RecordingUploads::setAccepted(int fileId, bool accepted) {
    const std::lock_guard lock(m_mutex);
    const auto upload = m_pending.find(fileId);
    if (upload == m_pending.end())
        return;
    upload->second = accepted ? Verdict::ACCEPTED : Verdict::REFUSED;
    m_answered.notify_all();
}

void RecordingUploads::onClosed() {
    const std::lock_guard lock(m_mutex);
    for (auto& [fileId, verdict] : m_pending)
        if (verdict == Verdict::WAITING)
            verdict = Verdict::LOST;
    m_answered.notify_all();
}

void RecordingUploads::stop() {
    const std::lock_guard lock(m_mutex);
    m_isStopped = true;
    m_answered.notify_all();
}

std::uint64_t RecordingUploads::waitForTurn(std::int64_t rank, std::uint64_t former) {
    std::unique_lock lock(m_mutex);
    const std::uint64_t turn = ++m_lastTurn;
    m_waiting.emplace(turn, rank);
    if (m_turn == 0 || m_turn == former)
        beginNextTurn();
    m_answered.wait(lock, [&] { return m_isStopped || m_turn == turn; });
    return turn;
}

void RecordingUploads::endTurn(std::uint64_t turn) {
    const std::lock_guard lock(m_mutex);
    if (m_turn == turn)
        beginNextTurn();
}

void RecordingUploads::beginNextTurn() {
    // Now and then the one that has waited longest, or alarms without end would keep it waiting for ever.
    constexpr int OLDEST_ONES_SHARE = 8;
    const auto next = m_nextId % OLDEST_ONES_SHARE == 0
                          ? m_waiting.begin()
                          : std::ranges::max_element(m_waiting, {}, [](const auto& turn) { return turn.second; });
    m_turn = next != m_waiting.end() ? next->first : 0;
    m_waiting.erase(m_turn);
    m_answered.notify_all();
}

std::uint16_t RecordingUploads::begin() {
    const std::lock_guard lock(m_mutex);
    const std::uint16_t fileId = m_nextId;
    m_nextId = fileId < LAST_FILE_ID ? fileId + 1 : 1;
    m_pending[fileId] = Verdict::WAITING;
    return fileId;
}

RecordingUploads::Verdict RecordingUploads::waitForVerdict(std::uint16_t fileId, std::chrono::seconds limit) {
    std::unique_lock lock(m_mutex);
    const Verdict& verdict = m_pending[fileId];
    m_answered.wait_for(lock, limit, [&] { return m_isStopped || verdict != Verdict::WAITING; });
    return verdict;
}

void RecordingUploads::pause() {
    std::unique_lock lock(m_mutex);
    m_answered.wait_for(lock, RETRY_TIME, [this] { return m_isStopped.load(); });
}

void RecordingUploads::end(std::uint16_t fileId) {
    const std::lock_guard lock(m_mutex);
    m_pending.erase(fileId);
}
