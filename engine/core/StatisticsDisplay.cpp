#include "engine/core/StatisticsDisplay.h"

#include "engine/core/Director.h"
#include "engine/core/StatisticsImage.h"
#include "engine/core/StringUtils.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/Image.h"
#include "engine/renderer/LabelAtlas.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"

namespace engine {

namespace {

constexpr const char* TEXTURE_KEY = "/engine_fps_images";
constexpr float SECONDS_PER_TEXT = 0.1f;
constexpr int LINE_SPACING = 22; // pixels

} // namespace

StatisticsDisplay::StatisticsDisplay() = default;

StatisticsDisplay::~StatisticsDisplay() = default;

void StatisticsDisplay::draw(Renderer* renderer, float deltaTime) {
    if (m_labelsDirty) {
        m_labelsDirty = false;
        createLabels();
    }
    m_secondsSinceText += deltaTime;
    if (!m_frameRateLabel)
        return;

    m_smoothedDelta = deltaTime * 0.1f + m_smoothedDelta * 0.9f;
    if (m_secondsSinceText > SECONDS_PER_TEXT) {
        m_secondsSinceText = 0;
        m_frameRateLabel->setString(StringUtils::format("%.1f / %.3f", 1 / m_smoothedDelta, m_secondsPerFrame));
    }
    const auto showCount = [](LabelAtlas& label, const char* format, std::int64_t count, std::int64_t& shown) {
        if (count != shown) {
            shown = count;
            label.setString(format + StringUtils::format("%6lu", static_cast<unsigned long>(count)));
        }
    };
    showCount(*m_drawnBatchesLabel, "GL calls:", renderer->getDrawnBatches(), m_shownBatches);
    showCount(*m_drawnVerticesLabel, "GL verts:", renderer->getDrawnVertices(), m_shownVertices);

    for (LabelAtlas* label : {m_drawnVerticesLabel.get(), m_drawnBatchesLabel.get(), m_frameRateLabel.get()})
        label->visit(renderer, Mat4::IDENTITY, 0);
}

void StatisticsDisplay::measureWork(Clock::SteadyPoint frameStart) {
    const float work = std::chrono::duration<float>(Clock::getInstance().steadyNow() - frameStart).count();
    m_secondsPerFrame = m_secondsPerFrame * 0.9f + work * 0.1f;
}

void StatisticsDisplay::createLabels() {
    TextureCache* textures = Director::getInstance()->getTextureCache();
    if (m_frameRateLabel) {
        textures->removeTextureForKey(TEXTURE_KEY);
        FileUtils::getInstance()->clearPathCache();
    }
    const auto image = makeRef<Image>();
    if (!image->initWithImageData(getFPSImageData(), getFPSImageDataLength())) {
        m_frameRateLabel = m_drawnBatchesLabel = m_drawnVerticesLabel = nullptr;
        return;
    }
    const auto oldFormat = Texture2D::getDefaultAlphaPixelFormat();
    Texture2D::setDefaultAlphaPixelFormat(PixelFormat::RGBA4444);
    Texture2D* texture = textures->addImage(image, TEXTURE_KEY);
    Texture2D::setDefaultAlphaPixelFormat(oldFormat);

    m_frameRateLabel = createLabel(m_frameRateLabel, "00.0", texture, 0);
    m_drawnBatchesLabel = createLabel(m_drawnBatchesLabel, "000", texture, 1);
    m_drawnVerticesLabel = createLabel(m_drawnVerticesLabel, "00000", texture, 2);
}

RefPtr<LabelAtlas> StatisticsDisplay::createLabel(const LabelAtlas* previous, const char* text, Texture2D* texture,
                                                  int line) const {
    const Director* director = Director::getInstance();
    const float pixelsPerPoint = director->getContentScaleFactor();
    RefPtr<LabelAtlas> label = LabelAtlas::create();
    label->setIgnoreContentScaleFactor(true);
    label->initWithString(previous ? previous->getString() : text, texture, 12, 32, '.');
    label->setScale(1 / pixelsPerPoint);
    const int spacing = static_cast<int>(LINE_SPACING / pixelsPerPoint);
    label->setPosition(director->getVisibleOrigin() + Vec2(0, static_cast<float>(line * spacing)));
    return label;
}

} // namespace engine
