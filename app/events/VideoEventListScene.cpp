#include "app/events/VideoEventListScene.h"

VideoEventListScene* VideoEventListScene::create(const engine::Size& size) {
    auto page = engine::makeRef<VideoEventListScene>();
    return page->init(size, "Video Events") ? page.autorelease() : nullptr;
}
