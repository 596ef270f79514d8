#include "app/foundation/sound/SoundPlayer.h"

#include "app/foundation/sound/SoundFile.h"
#include "engine/core/Log.h"

#include <utility>

SoundPlayer::SoundPlayer(std::unique_ptr<AudioOutput> output) : m_output(std::move(output)) {}

void SoundPlayer::playLooped(const std::string& name) {
    SoundFile sound = SoundFile::load(name);
    if (sound.samples.empty()) {
        engine::log("No sound in %s", name.c_str());
        return;
    }
    const AudioOutput::Format format = sound.format;
    m_output->start(format, [samples = std::move(sound.samples), next = std::size_t{0}](auto buffer) mutable {
        for (std::int16_t& sample : buffer) {
            sample = samples[next];
            next = next + 1 < samples.size() ? next + 1 : 0;
        }
    });
}

void SoundPlayer::stop() {
    m_output->stop();
}
