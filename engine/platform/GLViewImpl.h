#pragma once

#include "engine/platform/GLView.h"

#include <memory>

namespace engine {

/// The GL view over a surface of the host.
class GLViewImpl : public GLView {
public:
    /// Owns the surface from now on.
    static GLViewImpl* createWithView(std::unique_ptr<SurfaceView> surfaceView);

    explicit GLViewImpl(std::unique_ptr<SurfaceView> surfaceView);
    ~GLViewImpl() override;

    void end() override;
    void swapBuffers() override;
    void setKeyboardVisible(bool visible) override;
    bool isShown() const override;
    void pollPlatformEvents() override;
    float getContentScaleFactor() const override;
    SurfaceView* getNativeView() const override { return m_surfaceView.get(); }

private:
    std::unique_ptr<SurfaceView> m_surfaceView; // null after the end
};

} // namespace engine
