#pragma once

#include "app/foundation/sound/AudioInput.h"
#include "app/foundation/sound/AudioOutput.h"
#include "app/media/sound/CAACDecoder.h"
#include "app/media/sound/CAACEncoder.h"

#include <atomic>
#include <chrono>
#include <deque>
#include <functional>
#include <mutex>
#include <string>
#include <vector>

/// Voice between people and cameras: one channel with 8,000 samples a second. It hands on what the microphone hears,
/// and plays what is pushed; until a moment after that, it hears nothing. Main thread only, unless noted.
class AudioController {
public:
    static constexpr int SAMPLE_RATE = 8000;

    /// A block of the microphone's sound, encoded.
    using AacCallback = std::function<void(const std::string& aac)>;
    /// The same as it is; its loudest sample in decibels, -120 for silence.
    using PcmCallback = std::function<void(const std::vector<std::int16_t>& samples, int level)>;
    enum class Coding { PCM, AAC };

    explicit AudioController(CAACEncoder::Framing framing);
    AudioController(CAACEncoder::Framing framing, std::unique_ptr<AudioInput> input,
                    std::unique_ptr<AudioOutput> output);
    ~AudioController();
    AudioController(const AudioController&) = delete;
    AudioController& operator=(const AudioController&) = delete;

    /// Set them before recording starts. They run on the microphone's thread and must not wait.
    void setAacCallback(AacCallback callback) { m_onAac = std::move(callback); }
    void setPcmCallback(PcmCallback callback) { m_onPcm = std::move(callback); }
    /// In the AAC callback: how long ago the microphone heard the beginning of that block.
    std::chrono::milliseconds getAacAge() const;

    void startRecord();
    void stopRecord();
    /// The same, but the last words, which are still in the encoder, are handed on first.
    void finishRecord();
    /// It turned out so after recording has started.
    bool lacksMicrophone() const { return m_lacksMicrophone; }
    /// Hears nothing meanwhile.
    void setCaptureHeld(bool held) { m_isCaptureHeld = held; }

    void startPlay();
    void stopPlay();

    // Any thread

    /// One ADTS frame, or samples. What no camera sends is ignored.
    void pushAudioData(const std::string& data, Coding coding);
    void cleanAudioData();
    /// Blocks that wait to be played.
    std::size_t getAudioDataCount() const;

private:
    struct AudioBlock {
        Coding coding;
        std::string data;
    };

    // On the microphone's thread
    void takeSamples(std::span<const std::int16_t> samples);
    void deliverBlock();

    // On the loudspeaker's thread
    void fill(std::span<std::int16_t> samples);
    std::vector<std::int16_t> takeBlock();

    const std::unique_ptr<AudioInput> m_input;
    const std::unique_ptr<AudioOutput> m_output;
    bool m_isRecording = false;
    bool m_isPlaying = false;
    std::atomic<bool> m_isCaptureHeld = false;
    std::atomic<bool> m_lacksMicrophone = false;

    AacCallback m_onAac;
    PcmCallback m_onPcm;
    CAACEncoder m_encoder;
    std::vector<std::int16_t> m_heard; // less than a block
    std::size_t m_heardSince = 0;      // samples that came together with the last of a whole block
    std::atomic<int> m_echoBlocks = 0; // the next ones of the microphone's, which may hold what was played

    CAACDecoder m_decoder;
    std::vector<std::int16_t> m_played; // the last block
    std::size_t m_next = 0;             // of m_played

    mutable std::mutex m_mutex;
    std::deque<AudioBlock> m_blocks; // guarded by m_mutex
};
