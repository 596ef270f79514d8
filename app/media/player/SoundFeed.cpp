#include "app/media/player/SoundFeed.h"

#include "app/foundation/sound/AudioOutput.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

constexpr int CHANNELS = 2;
constexpr std::size_t CAPACITY = 9;
constexpr PlayerSeconds PATIENCE(1); // with a loudspeaker that takes nothing
constexpr int SPARE_SAMPLES = 256;
// Seconds beside the pictures. Small ones are made up for by the pace.
constexpr double TOO_EARLY = 0.1;
constexpr double TOO_LATE = -1;
constexpr double RESERVE = 0.08; // seconds of sound behind what is played, for what comes unevenly

bool haveSameFormat(const AVFrame& one, const AVFrame& other) {
    return one.format == other.format && one.sample_rate == other.sample_rate &&
           av_channel_layout_compare(&one.ch_layout, &other.ch_layout) == 0;
}

double getDuration(const AVFrame& frame) {
    return static_cast<double>(frame.nb_samples) / frame.sample_rate;
}

} // namespace

SoundFeed::SoundFeed(int sampleRate, const PlayerClock& pictures) : m_sampleRate(sampleRate), m_pictures(pictures) {}

void SoundFeed::put(const AVFrame& frame, double time, const std::stop_token& stop) {
    Block block{FramePointer(av_frame_clone(&frame)), time};
    std::unique_lock lock(m_mutex);
    const auto hasRoom = [this] { return m_blocks.size() < CAPACITY; };
    while (!hasRoom() && !stop.stop_requested()) {
        const PlayerTime forsaken = m_lastFill + PATIENCE;
        if (playerNow() >= forsaken)
            m_blocks.pop_front();
        else
            m_taken.wait_until(lock, stop, forsaken, hasRoom);
    }
    m_blocks.push_back(std::move(block));
}

void SoundFeed::fill(std::span<std::int16_t> samples) {
    const PlayerTime now = playerNow();
    {
        const std::lock_guard lock(m_mutex);
        m_lastFill = now;
    }
    while (!samples.empty()) {
        // The end of what the loudspeaker asks for is heard after its whole latency.
        const PlayerSeconds rest(static_cast<double>(samples.size()) / CHANNELS / m_sampleRate);
        if (m_rest.empty() && !convertNext(now + AudioOutput::LATENCY - rest))
            break;
        const std::size_t count = std::min(samples.size(), m_rest.size());
        std::ranges::copy(m_rest.first(count), samples.begin());
        m_rest = m_rest.subspan(count);
        samples = samples.subspan(count);
    }
    std::ranges::fill(samples, std::int16_t(0));
}

double SoundFeed::getLead(const Block& block, PlayerTime heard) const {
    return block.time - m_pictures.getPosition(heard);
}

double SoundFeed::getWaiting() const {
    double waiting = 0;
    for (const Block& block : m_blocks)
        waiting += getDuration(*block.frame);
    return waiting;
}

bool SoundFeed::hasReserve() const {
    return m_blocks.size() == CAPACITY ||
           (!m_blocks.empty() && getWaiting() - getDuration(*m_blocks.front().frame) >= RESERVE);
}

SoundFeed::Block SoundFeed::takeDue(PlayerTime heard) {
    Block block;
    {
        const std::lock_guard lock(m_mutex);
        if (m_isSilent && !hasReserve())
            return block;
        const double tooEarly = m_isSilent ? 0 : TOO_EARLY; // to begin at the right moment needs no pace
        while (!m_blocks.empty()) {
            const double lead = getLead(m_blocks.front(), heard); // or NaN
            if (lead > tooEarly && lead < SoundPace::UNRELATED)
                break;
            block = std::move(m_blocks.front());
            m_blocks.pop_front();
            const bool isLate = lead < TOO_LATE && lead > -SoundPace::UNRELATED;
            if (!isLate || getWaiting() < RESERVE)
                break;
        }
        m_isSilent = !block.frame;
    }
    m_taken.notify_one();
    return block;
}

bool SoundFeed::convertNext(PlayerTime heard) {
    Block block = takeDue(heard);
    if (!block.frame || !prepareResampler(*block.frame))
        return false;
    AVFrame& frame = *block.frame;
    double waiting = 0;
    {
        const std::lock_guard lock(m_mutex);
        const bool isFull = m_blocks.size() >= CAPACITY - 1; // more is waiting to come in
        waiting = isFull ? std::numeric_limits<double>::infinity() : getWaiting();
    }
    const int length = m_pace.getLength(frame.nb_samples, frame.sample_rate, getLead(block, heard), waiting);
    const auto resampled = [this, &frame](int count) {
        return static_cast<int>(std::int64_t(count) * m_sampleRate / frame.sample_rate);
    };
    if (length != frame.nb_samples)
        swr_set_compensation(m_resampler.get(), resampled(length - frame.nb_samples), resampled(length));

    const int capacity = resampled(length) + SPARE_SAMPLES;
    m_samples.resize(static_cast<std::size_t>(capacity) * CHANNELS);
    auto* output = reinterpret_cast<std::uint8_t*>(m_samples.data());
    const int count = swr_convert(m_resampler.get(), &output, capacity,
                                  const_cast<const std::uint8_t**>(frame.extended_data), frame.nb_samples);
    m_rest = std::span(m_samples).first(static_cast<std::size_t>(std::max(count, 0)) * CHANNELS);
    m_resampled = std::move(block.frame);
    return count > 0;
}

bool SoundFeed::prepareResampler(AVFrame& frame) {
    if (m_resampler && haveSameFormat(frame, *m_resampled))
        return true;
    AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
    SwrContext* resampler = nullptr;
    swr_alloc_set_opts2(&resampler, &stereo, AV_SAMPLE_FMT_S16, m_sampleRate, &frame.ch_layout,
                        static_cast<AVSampleFormat>(frame.format), frame.sample_rate, 0, nullptr);
    m_resampler.reset(resampler);
    if (resampler && swr_init(resampler) >= 0)
        return true;
    m_resampler.reset();
    return false;
}
