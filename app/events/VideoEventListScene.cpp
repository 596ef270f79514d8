#include "app/events/VideoEventListScene.h"

#include "app/foundation/LangText.h"
#include "app/ui/Pages.h"

VideoEventListScene* VideoEventListScene::create(const engine::Size& size, const CameraRecord& camera) {
    auto page = engine::makeRef<VideoEventListScene>();
    page->m_camera = camera;
    return page->init(size, getLangText(TextId::EVENTS), {camera}) ? page.autorelease() : nullptr;
}

void VideoEventListScene::onBack() {
    openLiveView(m_camera);
}
