#pragma once

#include "engine/core/RefPtr.h"
#include "engine/platform/Clock.h"

#include <cstdint>
#include <string>

namespace engine {

class LabelAtlas;
class Renderer;
class Texture2D;

/// Shows the frame rate with the work time of a frame, the draw calls and the drawn vertices, on top of the scene in
/// the lower left corner. Belongs to the director.
class StatisticsDisplay {
public:
    StatisticsDisplay();
    ~StatisticsDisplay();

    /// Makes the labels anew before they are next drawn, with their texts. For a changed GL view.
    void markLabelsDirty() { m_labelsDirty = true; }

    /// Queues the labels, with what the renderer has drawn so far. `deltaTime` is in seconds.
    void draw(Renderer* renderer, float deltaTime);
    void measureWork(Clock::SteadyPoint frameStart);

private:
    void createLabels();
    RefPtr<LabelAtlas> createLabel(const LabelAtlas* previous, const char* text, Texture2D* texture, int line) const;

    // All of them or none.
    RefPtr<LabelAtlas> m_frameRateLabel;
    RefPtr<LabelAtlas> m_drawnBatchesLabel;
    RefPtr<LabelAtlas> m_drawnVerticesLabel;
    bool m_labelsDirty = true;

    float m_secondsSinceText = 0;
    float m_smoothedDelta = 0.016f; // seconds from frame to frame
    float m_secondsPerFrame = 0;    // of work, smoothed
    std::int64_t m_shownBatches = 0;
    std::int64_t m_shownVertices = 0;
};

} // namespace engine
