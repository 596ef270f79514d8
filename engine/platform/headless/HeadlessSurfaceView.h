#pragma once

#include "engine/core/Color.h"
#include "engine/platform/SurfaceView.h"

#include <memory>
#include <vector>

namespace engine {

class HeadlessContext;
class HeadlessSurfaceView;
class HeadlessTextField;
class HeadlessWebView;

/// What lies on a headless surface. The native views share it, for they may outlive the surface.
struct HeadlessViews {
    HeadlessSurfaceView* surface = nullptr;
    HeadlessTextField* editedField = nullptr;
    std::vector<HeadlessWebView*> webViews;
};

/// A surface without a window. Whoever drives it plays the user.
class HeadlessSurfaceView : public SurfaceView {
public:
    /// The size is in points. Null, with a log line, when there is no OpenGL ES.
    static std::unique_ptr<HeadlessSurfaceView> create(const Size& size, float contentScaleFactor);
    ~HeadlessSurfaceView() override;

    void swapBuffers() override { ++m_shownFrames; }
    bool isShown() const override { return m_isShown; }
    void setSideways(bool sideways) override { m_isSideways = sideways; }
    void setKeyboardVisible(bool visible) override { setKeyboardShown(visible); }
    std::unique_ptr<NativeTextField> createTextField(NativeTextField::Listener& listener) override;
    std::unique_ptr<NativeWebView> createWebView(NativeWebView::Listener& listener) override;

    // The user's side

    /// As if the window were hidden or shown again.
    void setShown(bool shown) { m_isShown = shown; }
    using SurfaceView::setKeyboardShown;

    /// The one that has the keyboard, or null.
    HeadlessTextField* getEditedField() const { return m_views->editedField; }
    /// In the order in which they were made.
    const std::vector<HeadlessWebView*>& getWebViews() const { return m_views->webViews; }

    bool isSideways() const { return m_isSideways; }
    int getShownFrames() const { return m_shownFrames; }
    /// How far the surface stands above its resting place, in points, and how long it took to get there.
    float getLift() const { return m_lift; }
    float getLiftDuration() const { return m_liftDuration; }
    /// The whole picture, row after row from its top.
    std::vector<Color4B> readPicture();

protected:
    void makeContextCurrent() override;
    void resignTextField() override;
    void moveUp(float offset, float duration) override;

private:
    HeadlessSurfaceView(const Size& size, float contentScaleFactor, std::unique_ptr<HeadlessContext> context);

    std::unique_ptr<HeadlessContext> m_context;
    const std::shared_ptr<HeadlessViews> m_views = std::make_shared<HeadlessViews>();
    int m_shownFrames = 0;
    bool m_isShown = true;
    bool m_isSideways = false;
    float m_lift = 0;
    float m_liftDuration = 0;
};

} // namespace engine
