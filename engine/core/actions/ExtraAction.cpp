#include "engine/core/actions/ExtraAction.h"

#include "engine/core/RefPtr.h"

namespace engine {

ExtraAction* ExtraAction::create() {
    return RefPtr<ExtraAction>::adopt(new ExtraAction).autorelease();
}

} // namespace engine
