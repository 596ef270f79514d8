#include "engine/core/actions/DelayTime.h"

#include "engine/core/RefPtr.h"

namespace engine {

DelayTime* DelayTime::create(float duration) {
    return RefPtr<DelayTime>::adopt(new DelayTime(duration)).autorelease();
}

} // namespace engine
