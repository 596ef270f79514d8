#include "app/media/sound/AudioController.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

constexpr AudioOutput::Format FORMAT{AudioController::SAMPLE_RATE, 1};
constexpr std::size_t BLOCK_SAMPLES = CAACEncoder::FRAME_SAMPLES;
constexpr std::size_t BLOCK_SIZE = BLOCK_SAMPLES * sizeof(std::int16_t);
constexpr std::size_t LARGEST_AAC_FRAME = 8192;
constexpr std::size_t MOST_BLOCKS = 12; // a second and a half: at the door, older words are of no use any more
/// A third of a second: the last word is still on its way to the loudspeaker, and from there to the microphone.
constexpr int ECHO_BLOCKS = 3;

int levelOf(const std::vector<std::int16_t>& samples) {
    int peak = 0;
    for (const std::int16_t sample : samples)
        peak = std::max(peak, std::abs(static_cast<int>(sample)));
    constexpr int SILENCE = -120;
    return peak == 0 ? SILENCE : static_cast<int>(20 * std::log10(peak / 32'768.0));
}

} // namespace

AudioController::AudioController(CAACEncoder::Framing framing)
    : AudioController(framing, AudioInput::create(), AudioOutput::create()) {}

AudioController::AudioController(CAACEncoder::Framing framing, std::unique_ptr<AudioInput> input,
                                 std::unique_ptr<AudioOutput> output)
    : m_input(std::move(input)),
      m_output(std::move(output)) {
    m_encoder.open(SAMPLE_RATE, 1, framing);
}

AudioController::~AudioController() {
    stopRecord();
    stopPlay();
}

// ---- Hearing

void AudioController::startRecord() {
    if (m_isRecording)
        return;
    m_isRecording = true;
    m_lacksMicrophone = false;
    m_heard.clear();
    m_input->start(
        FORMAT, [this](std::span<const std::int16_t> samples) { takeSamples(samples); },
        [this] { m_lacksMicrophone = true; });
}

void AudioController::stopRecord() {
    if (m_isRecording)
        m_input->stop();
    m_isRecording = false;
}

void AudioController::finishRecord() {
    stopRecord();
    if (!m_onAac)
        return;
    m_onAac(m_encoder.encode(m_heard));
    for (int i = 0; i < CAACEncoder::DELAY_FRAMES; ++i)
        m_onAac(m_encoder.encode({}));
}

void AudioController::takeSamples(std::span<const std::int16_t> samples) {
    while (!samples.empty()) {
        const std::size_t count = std::min(samples.size(), BLOCK_SAMPLES - m_heard.size());
        m_heard.insert(m_heard.end(), samples.begin(), samples.begin() + static_cast<std::ptrdiff_t>(count));
        samples = samples.subspan(count);
        if (m_heard.size() < BLOCK_SAMPLES)
            return;
        m_heardSince = samples.size();
        // The microphone would hear the loudspeaker.
        if (m_echoBlocks > 0)
            --m_echoBlocks;
        else if (!m_isCaptureHeld && getAudioDataCount() == 0)
            deliverBlock();
        m_heard.clear();
    }
}

void AudioController::deliverBlock() {
    if (m_onPcm)
        m_onPcm(m_heard, levelOf(m_heard));
    if (m_onAac)
        m_onAac(m_encoder.encode(m_heard));
}

std::chrono::milliseconds AudioController::getAacAge() const {
    // The block had to fill, and the encoder gives it after those that follow it.
    constexpr std::size_t ENCODED = (1 + CAACEncoder::DELAY_FRAMES) * BLOCK_SAMPLES;
    return std::chrono::milliseconds((ENCODED + m_heardSince) * 1000 / SAMPLE_RATE);
}

// ---- Playing

void AudioController::startPlay() {
    if (m_isPlaying)
        return;
    m_isPlaying = true;
    m_next = m_played.size(); // nobody wants the rest of a former word
    m_output->start(FORMAT, [this](std::span<std::int16_t> samples) { fill(samples); });
}

void AudioController::stopPlay() {
    if (m_isPlaying)
        m_output->stop();
    m_isPlaying = false;
}

void AudioController::pushAudioData(const std::string& data, Coding coding) {
    const std::lock_guard lock(m_mutex);
    if (coding == Coding::PCM)
        for (std::size_t start = 0; start < data.size(); start += BLOCK_SIZE)
            m_blocks.push_back({coding, data.substr(start, BLOCK_SIZE)});
    else if (data.size() <= LARGEST_AAC_FRAME)
        m_blocks.push_back({coding, data});
    while (m_blocks.size() > MOST_BLOCKS) // as after a stalled line, or while the sound server is away
        m_blocks.pop_front();
}

void AudioController::cleanAudioData() {
    const std::lock_guard lock(m_mutex);
    m_blocks.clear();
}

std::size_t AudioController::getAudioDataCount() const {
    const std::lock_guard lock(m_mutex);
    return m_blocks.size();
}

void AudioController::fill(std::span<std::int16_t> samples) {
    while (!samples.empty()) {
        if (m_next == m_played.size()) {
            m_played = takeBlock();
            m_next = 0;
            if (m_played.empty())
                break;
        }
        const std::size_t count = std::min(samples.size(), m_played.size() - m_next);
        std::copy_n(&m_played[m_next], count, samples.begin());
        m_echoBlocks = ECHO_BLOCKS;
        m_next += count;
        samples = samples.subspan(count);
    }
    std::ranges::fill(samples, std::int16_t(0));
}

std::vector<std::int16_t> AudioController::takeBlock() {
    AudioBlock block;
    {
        const std::lock_guard lock(m_mutex);
        if (m_blocks.empty())
            return {};
        block = std::move(m_blocks.front());
        m_blocks.pop_front();
    }
    std::vector<std::int16_t> samples;
    if (block.coding == Coding::AAC) {
        samples = m_decoder.decode(block.data);
        samples.resize(std::min(samples.size(), BLOCK_SAMPLES));
    } else {
        samples.resize(block.data.size() / sizeof(std::int16_t));
        std::memcpy(samples.data(), block.data.data(), samples.size() * sizeof(std::int16_t));
    }
    return samples;
}
