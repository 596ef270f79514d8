#pragma once

namespace engine {

/// The one object that stands for the running program. Whoever hosts the engine derives from it and calls the
/// director's main loop at the interval that the engine asks for.
class Application {
public:
    /// Null before the program has made its application and after that has ended.
    static Application* getInstance();

    virtual ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    /// Seconds between two calls of the main loop.
    virtual void setAnimationInterval(float seconds) = 0;

protected:
    Application();
};

} // namespace engine
