#include "app/media/player/StreamPlayer.h"

#include "app/media/player/PacketQueues.h"
#include "app/media/player/PageStreamInput.h"
#include "app/media/player/PictureConverter.h"
#include "app/media/player/PlayerPage.h"
#include "app/media/player/SoundFeed.h"
#include "app/media/player/StreamDecoder.h"
#include "app/media/player/UrlInput.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <thread>
#include <utility>

namespace {

// In seconds
constexpr double LONGEST_LATENESS = 10; // beyond it the stream's clock has jumped
constexpr double TIME_TO_DECODE = 0.1;  // a picture that was waited for: it isn't late yet

/// The first camera that sends at its own pace lifts the limit of what waits for the decoders, for good.
std::atomic<bool> unlimited = false;

} // namespace

StreamPlayer::StreamPlayer(PlayerPage& page, const PlayerOptions& options)
    : m_page(page),
      m_stop(m_page.getStop()),
      m_options(options),
      m_pictures(m_clock, m_arrivals) {}

std::shared_ptr<const PlayerPicture> StreamPlayer::takePicture(PlayerTime end, const std::stop_token& stop) {
    const std::shared_ptr<const PlayerPicture> picture = m_pictures.take(end, stop);
    return m_stop.stop_requested() ? nullptr : picture;
}

void StreamPlayer::play(const std::string& url, const std::shared_future<void>& predecessor) {
    std::unique_ptr<PlayerInput> input;
    if (url == PAGE_STREAM)
        input = std::make_unique<PageStreamInput>(m_page);
    else
        input = std::make_unique<UrlInput>(url, m_options.longestSilence, predecessor, m_stop);
    PacketQueues packets;
    StreamDecoder pictureDecoder(packets, PacketQueues::VIDEO);
    StreamDecoder soundDecoder(packets, PacketQueues::AUDIO);
    const bool opened = input->open();
    const auto& video = input->getVideo();
    const auto& audio = input->getAudio();
    const bool hasPictures = opened && video && pictureDecoder.open(*video);
    const bool hasSound = opened && audio && soundDecoder.open(*audio);

    // Each plays what was read to its end, and ends with the player.
    std::jthread pictures;
    std::jthread sound;
    if (hasPictures)
        pictures = std::jthread([&] { showPictures(pictureDecoder, video->frameDuration, packets); });
    if (hasSound)
        sound = std::jthread([&] { playSound(soundDecoder); });
    if (hasPictures || hasSound) {
        if (input->isRealtime())
            unlimited = true;
        reportStreams(*input);
        readPackets(*input, packets);
    }
    m_page.call([](PlayerPage& page) { page.onPlayerReadEnded(); });
}

void StreamPlayer::reportStreams(const PlayerInput& input) {
    const auto& video = input.getVideo();
    const auto& audio = input.getAudio();
    if (!video)
        return;
    const PlayedStream pictures{video->index, video->timeBase, video->codec.get()};
    const PlayedStream sound = audio ? PlayedStream{audio->index, audio->timeBase, audio->codec.get()} : PlayedStream();
    m_page.call([&](PlayerPage& page) { page.onPlayerStreams(pictures, audio ? &sound : nullptr); });
}

void StreamPlayer::readPackets(PlayerInput& input, PacketQueues& packets) {
    const auto isOf = [](const AVPacket& packet, const std::optional<PlayerInput::Stream>& stream) {
        return stream && packet.stream_index == stream->index;
    };
    while (!m_stop.stop_requested()) {
        if (!unlimited)
            packets.waitForRoom(m_stop);
        PacketPointer packet(av_packet_alloc());
        const PlayerInput::Result result = input.read(*packet);
        if (result == PlayerInput::Result::CLOSED)
            return;
        if (result == PlayerInput::Result::END_OF_STREAM) {
            packets.put(PacketQueues::VIDEO, nullptr);
            packets.put(PacketQueues::AUDIO, nullptr);
            continue;
        }

        m_page.call([&](PlayerPage& page) {
            page.onPlayerPacket(*packet);
            m_soundOn = page.isSoundOn();
        });
        if (isOf(*packet, input.getVideo())) {
            if (packet->pts != AV_NOPTS_VALUE)
                noteArrival(static_cast<double>(packet->pts) * av_q2d(input.getVideo()->timeBase), packets);
            packets.put(PacketQueues::VIDEO, std::move(packet));
        } else if (m_soundOn && isOf(*packet, input.getAudio())) {
            packets.put(PacketQueues::AUDIO, std::move(packet));
        }
    }
}

void StreamPlayer::noteArrival(double time, const PacketQueues& packets) {
    const PlayerTime now = playerNow();
    if (m_options.isLive)
        m_arrivals.set(time, now);
    else if (packets.isEmpty(PacketQueues::VIDEO) && m_clock.getPosition(now) > time)
        m_clock.set(time - TIME_TO_DECODE, now);
}

void StreamPlayer::showPictures(StreamDecoder& decoder, double frameDuration, const PacketQueues& packets) {
    PictureConverter converter;
    while (const AVFrame* frame = decoder.next(m_stop)) {
        const double time = decoder.getTime(*frame);
        const double lateness = m_clock.getPosition(playerNow()) - time; // or NaN
        if (lateness > 0 && lateness < LONGEST_LATENESS && !packets.isEmpty(PacketQueues::VIDEO))
            continue;
        const std::shared_ptr<PlayerPicture> picture = converter.convertRows(*frame, m_shownRows);
        if (!picture)
            return;
        picture->time = time;
        m_pictures.put(picture, frameDuration, m_stop);
    }
}

void StreamPlayer::playSound(StreamDecoder& decoder) {
    std::unique_ptr<SoundFeed> feed;
    std::unique_ptr<AudioOutput> output; // before the feed it ends
    double nextTime = std::numeric_limits<double>::quiet_NaN();
    while (const AVFrame* frame = decoder.next(m_stop)) {
        if (!output) {
            feed = std::make_unique<SoundFeed>(frame->sample_rate, m_clock);
            output = m_options.createAudioOutput();
            output->start({frame->sample_rate, 2}, [this, &feed](std::span<std::int16_t> samples) {
                feed->fill(samples);
                if (!m_soundOn) // what has been decoded passes unheard
                    std::ranges::fill(samples, std::int16_t(0));
            });
        }
        // Where several blocks came in one packet, only the first has a time.
        const double time = std::isnan(decoder.getTime(*frame)) ? nextTime : decoder.getTime(*frame);
        nextTime = time + static_cast<double>(frame->nb_samples) / frame->sample_rate;
        feed->put(*frame, time, m_stop);
    }
}
