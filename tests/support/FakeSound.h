#pragma once

#include "app/foundation/sound/AudioInput.h"
#include "app/foundation/sound/AudioOutput.h"

#include <cstdint>
#include <vector>

/// The test speaks into it with `hear`.
class FakeInput : public AudioInput {
public:
    void start(const AudioOutput::Format& /*format*/, const Receiver& receive,
               const MissingCallback& /*onMissing*/) override {
        hear = receive;
    }
    void stop() override { hear = nullptr; }

    Receiver hear;
};

/// The test takes what would be heard.
class FakeOutput : public AudioOutput {
public:
    void start(const Format& /*format*/, const Source& source) override { m_source = source; }
    void stop() override { m_source = nullptr; }
    std::vector<std::int16_t> play(std::size_t count) const {
        std::vector<std::int16_t> samples(count, 99);
        m_source(samples);
        return samples;
    }

private:
    Source m_source;
};
