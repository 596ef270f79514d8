#pragma once

namespace engine {

/// The background workers of the engine. Nothing hands them work so far, so there are none to end.
class AsyncTaskPool {
public:
    static void destroyInstance() {}
};

} // namespace engine
