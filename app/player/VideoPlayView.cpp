#include "app/player/VideoPlayView.h"

#include "app/foundation/LangText.h"

VideoPlayView* VideoPlayView::create(engine::Size size, const AccountData::CameraRecord& camera, int playback,
                                     long long startTime, int fromDoorbell) {
    auto page = engine::makeRef<VideoPlayView>();
    return page->init(size, camera.name) ? page.autorelease() : nullptr;
}
