#include "app/home/CameraVideoPanel.h"

#include "app/foundation/Bitrates.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/ui/widgets/ItemSelectListStd.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/ListView.h"

#include <cstdlib>

using namespace engine;

namespace {

constexpr int AUTOMATIC = 0;
constexpr int LARGEST_FRAMERATE = 25;

constexpr std::int64_t SECONDS_A_MONTH = 30 * 24 * 60 * 60;
constexpr std::int64_t KBIT_A_GB = 8 * 1024 * 1024;

std::vector<UIEditCellButton::Option> sizeOptions(const std::vector<std::string>& sizes) {
    std::vector<UIEditCellButton::Option> options;
    for (std::size_t i = 0; i < sizes.size(); ++i)
        options.emplace_back(std::to_string(i), sizes[i]);
    return options;
}

std::vector<std::string> framerates() {
    std::vector<std::string> result;
    for (int rate = 1; rate <= LARGEST_FRAMERATE; ++rate)
        result.push_back(std::to_string(rate));
    return result;
}

/// What fits most connections at that resolution.
int usualBitrate(const std::string& resolution) {
    const std::vector<std::string> parts = splitString(resolution, ":");
    return parts.size() == 2 && std::strtol(parts[1].c_str(), nullptr, 10) <= 719 ? 3 : 1;
}

} // namespace

CameraVideoPanel* CameraVideoPanel::create(ui::ListView& list, const CameraParameters& parameters) {
    auto panel = makeRef<CameraVideoPanel>();
    if (!panel->init())
        return nullptr;
    panel->load(list, parameters);
    return panel.autorelease();
}

void CameraVideoPanel::load(ui::ListView& list, const CameraParameters& parameters) {
    m_list = &list;
    m_parameters = parameters;
    setContentSize({list.getContentSize().width, 0});
    const auto onClosed = [this](Ref*) {
        if (m_mode->getSelectedIndex() != m_shownMode)
            showMode();
    };
    m_mode = ItemSelectListStd::create(getLangText(TextId::VIDEO_AND_BANDWIDTH),
                                       {getLangText(TextId::AUTOMATIC), getLangText(TextId::MANUAL)},
                                       parameters.bandwidthMode == AUTOMATIC ? 0 : 1, onClosed);
    addChild(m_mode);
    m_choices = createLayoutWithSize(m_contentSize);
    addChild(m_choices);
    showMode();
}

void CameraVideoPanel::showMode() {
    m_shownMode = m_mode->getSelectedIndex();
    if (m_shownMode == AUTOMATIC) {
        showAutoBandwidth();
        return;
    }
    const CameraVideoFormat& video = m_parameters.getVideo();
    showManualBandwidth(
        {.size = video.sizeIndex, .resolution = video.size, .bitrate = video.bitrate, .framerate = video.frameRate});
}

// Automatic

void CameraVideoPanel::showAutoBandwidth() {
    m_choices->removeAllChildren();
    m_size = nullptr;
    m_bitrate = m_framerate = nullptr;
    m_level = ItemSelectListStd::create(
        getLangText(TextId::LEVEL), {getLangText(TextId::LOW), getLangText(TextId::MEDIUM), getLangText(TextId::HIGH)},
        m_parameters.videoLevel, [this](Ref*) { showLevelHint(); });
    m_choices->addChild(m_level);
    showLevelHint();
}

void CameraVideoPanel::showLevelHint() {
    static constexpr TextId HINTS[] = {TextId::LOW_LEVEL_DATA_USE, TextId::MEDIUM_LEVEL_DATA_USE,
                                       TextId::HIGH_LEVEL_DATA_USE};
    showHint(getLangText(HINTS[m_level->getSelectedIndex()]));
}

// Manual

void CameraVideoPanel::showManualBandwidth(const Manual& choice) {
    m_choices->removeAllChildren();
    m_level = nullptr;
    m_resolution = choice.resolution;

    m_size = UIEditCellButton::createTitleValueCell({m_contentSize.width, 100}, getLangText(TextId::RESOLUTION), "",
                                                    [this](Ref*) { onSizePicked(); });
    m_size->setOptions(sizeOptions(m_parameters.getVideo().sizes));
    m_size->selectOptionByKey(std::to_string(choice.size));
    m_shownSize = std::atoi(m_size->getSelectedOption().first.c_str());
    m_choices->addChild(m_size);

    const std::vector<std::string> bitrates = bitrateLabelsForResolution(choice.resolution);
    const bool isOffered = choice.bitrate < std::ssize(bitrates);
    m_bitrate = ItemSelectListStd::create(getLangText(TextId::BIT_RATE), bitrates, isOffered ? choice.bitrate : 0,
                                          [this](Ref*) { showDataHint(); });
    m_choices->addChild(m_bitrate);
    m_framerate = ItemSelectListStd::create(getLangText(TextId::FRAME_RATE), framerates(), choice.framerate);
    m_choices->addChild(m_framerate);
    showDataHint();
}

void CameraVideoPanel::onSizePicked() {
    constexpr int TEN_FRAMES = 9;
    const auto [key, resolution] = m_size->getSelectedOption();
    const int index = std::atoi(key.c_str());
    if (index != m_shownSize)
        showManualBandwidth({index, resolution, usualBitrate(resolution), TEN_FRAMES});
}

void CameraVideoPanel::showDataHint() {
    const std::vector<int> bitrates = bitratesForResolution(m_resolution);
    if (bitrates.empty()) {
        showHint("");
        return;
    }
    const std::int64_t bitrate = bitrates[static_cast<std::size_t>(m_bitrate->getSelectedIndex())];
    showHint(replaceAll(getLangText(TextId::DATA_USE), "xxx", std::to_string(bitrate * SECONDS_A_MONTH / KBIT_A_GB)));
}

// Both

void CameraVideoPanel::showHint(const std::string& text) {
    const float width = m_contentSize.width;
    if (m_hint)
        removeChild(m_hint);
    m_hint = createLayoutWithSize({width, 0});
    if (!text.empty()) {
        UITemplateLayout* paragraph = UITemplateLayout::create();
        paragraph->loadSmallLeftText({width, SmallFontSize + 8}, text);
        m_hint->addChild(paragraph);
    }
    m_hint->addChild(createLayoutWithSize({width, 10}));
    m_hint->addChild(UITemplateLayout::createSeparator(width));
    addChild(m_hint);

    layoutChildrenVertically(m_hint);
    layoutChildrenVertically(m_choices);
    layoutChildrenVertically(this);
    m_list->requestRefresh();
}

void CameraVideoPanel::writeTo(CameraParameters& parameters) const {
    parameters.bandwidthMode = m_shownMode;
    if (m_shownMode == AUTOMATIC) {
        parameters.videoLevel = m_level->getSelectedIndex();
        return;
    }
    CameraVideoFormat& video = parameters.getVideo();
    if (m_shownSize >= 0) {
        video.size = m_size->getSelectedOption().second;
        video.sizeIndex = m_shownSize;
    }
    if (m_bitrate->getSelectedIndex() >= 0)
        video.bitrate = m_bitrate->getSelectedIndex();
    video.frameRate = m_framerate->getSelectedIndex();
}
