#pragma once

#include "engine/core/Node.h"

#include <cstdint>

namespace engine {

class CameraBackgroundBrush;
class FrameBuffer;

/// Pixels of the window, or fractions of a frame buffer.
struct Viewport {
    float left = 0;
    float bottom = 0;
    float width = 1;
    float height = 1;
};

/// A place in the scene from which it is drawn and hit-tested. The scene draws itself once per camera and makes each
/// one in turn the visiting camera; nodes pick their cameras by mask.
class Camera : public Node {
public:
    static constexpr unsigned short DEFAULT_FLAG = 1;

    /// A camera that shows the window as the director's projection says.
    static Camera* create();

    Camera();
    ~Camera() override;

    /// Sets the camera up again from the director's window size and projection.
    bool initDefault();

    /// The running scene's default camera, or null.
    static Camera* getDefaultCamera();

    virtual void lookAt(const Vec3& target, const Vec3& up);

    const Mat4& getViewMatrix() const;
    const Mat4& getViewProjectionMatrix() const;
    /// Whether the camera itself moved since the scene was last drawn through it: cached visibility no longer counts.
    bool isViewProjectionUpdated() const { return m_viewProjectionUpdated; }

    /// A world point in window coordinates, with the origin at the bottom left.
    Vec2 projectGL(const Vec3& worldPoint) const;
    /// The world point behind a window point; its z is the depth, from 0 (near) to 1 (far).
    Vec3 unproject(const Vec3& windowPoint) const;
    void unproject(const Size& viewportSize, const Vec3& windowPoint, Vec3* worldPoint) const;
    /// How far the transform's origin lies in front of the camera.
    float getDepthInView(const Mat4& transform) const;

    unsigned short getCameraFlag() const { return m_cameraFlag; }
    void setCameraFlag(unsigned short flag) { m_cameraFlag = flag; }

    /// Orders the cameras that draw to the same target.
    void setDepth(std::int8_t depth);
    int getRenderOrder() const;

    /// Null, as at first, is the default frame buffer.
    void setFrameBufferObject(FrameBuffer* frameBuffer);
    /// The part of a frame buffer of its own that the camera fills.
    void setViewport(const Viewport& viewport) { m_viewport = viewport; }
    /// Clears the depth at first.
    void setBackgroundBrush(CameraBackgroundBrush* brush);

    /// Binds the camera's frame buffer and sets the viewport.
    void apply() const;
    void clearBackground();

    /// Moves the camera into that scene's list; null takes it out.
    void setScene(Scene* scene);

    void onEnter() override;
    void onExit() override;
    using Node::visit;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) override;

    /// The camera whose pass is being drawn or hit-tested, or null. Set by the scene and by the event dispatcher.
    static inline Camera* visitingCamera = nullptr;
    /// The window's viewport in pixels, kept by the GL view.
    static inline Viewport defaultViewport;

private:
    friend class Scene; // forgets itself when it goes first

    void markOrderDirty();

    Scene* m_scene = nullptr;
    Mat4 m_projection;
    mutable Mat4 m_view;
    mutable Mat4 m_viewInverse; // the camera's world transform that m_view was computed from
    mutable Mat4 m_viewProjection;
    mutable bool m_viewProjectionDirty = true;
    bool m_viewProjectionUpdated = false;
    std::uint16_t m_cameraFlag = DEFAULT_FLAG;
    std::int8_t m_depth = -1;

    RefPtr<CameraBackgroundBrush> m_clearBrush;
    RefPtr<FrameBuffer> m_frameBuffer;
    Viewport m_viewport;
};

/// Whether a point on the screen, seen through the camera, lies in the rectangle. `worldToLocal` leads into the space
/// of the rectangle; `hitPoint`, if given, receives the point there, whenever the view ray meets the rectangle's plane.
bool isScreenPointInRect(const Vec2& screenPoint, const Camera* camera, const Mat4& worldToLocal, const Rect& rect,
                         Vec3* hitPoint = nullptr);

} // namespace engine
