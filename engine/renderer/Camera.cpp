#include "engine/renderer/Camera.h"

#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/renderer/CameraBackgroundBrush.h"
#include "engine/renderer/FrameBuffer.h"
#include "engine/renderer/FrameDigest.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr int SCREEN_RENDER_ORDER = 0x7F00; // behind the frame buffers with a smaller id

void setGLViewport(float left, float bottom, float width, float height) {
    const auto toPixels = [](float length) { return static_cast<GLint>(std::lround(length)); };
    glViewport(toPixels(left), toPixels(bottom), toPixels(width), toPixels(height));
}

} // namespace

Camera* Camera::create() {
    auto camera = makeRef<Camera>();
    camera->initDefault();
    camera->setDepth(0);
    return camera.autorelease();
}

Camera::Camera() : m_clearBrush(CameraBackgroundBrush::createDepthBrush(1)) {}

Camera::~Camera() {
    setScene(nullptr);
}

bool Camera::initDefault() {
    const Size size = m_director->getWinSize();
    switch (m_director->getProjection()) {
    case Projection::PERSPECTIVE_3D: {
        const float zEye = m_director->getZEye();
        Mat4::createPerspective(60, size.width / size.height, 10, zEye + size.height * 0.5f, &m_projection);
        m_viewProjectionDirty = true;
        setPosition3D(Vec3(size.width * 0.5f, size.height * 0.5f, zEye));
        lookAt(Vec3(size.width * 0.5f, size.height * 0.5f, 0), Vec3(0, 1, 0));
        break;
    }
    case Projection::ORTHOGRAPHIC_2D:
        Mat4::createOrthographic(0, size.width, 0, size.height, -1024, 1024, &m_projection);
        m_viewProjectionDirty = true;
        setPosition3D(Vec3());
        setRotation3D(Vec3());
        break;
    case Projection::CUSTOM:
        break;
    }
    return true;
}

Camera* Camera::getDefaultCamera() {
    const Scene* scene = Director::getInstance()->getRunningScene();
    return scene ? scene->getDefaultCamera() : nullptr;
}

void Camera::lookAt(const Vec3& target, const Vec3& up) {
    Vec3 unitUp = up;
    unitUp.normalize();
    Vec3 zAxis = getPosition3D() - target;
    zAxis.normalize();
    Vec3 xAxis;
    Vec3::cross(unitUp, zAxis, &xAxis);
    xAxis.normalize();
    Vec3 yAxis;
    Vec3::cross(zAxis, xAxis, &yAxis);
    yAxis.normalize();

    const float axes[16] = {xAxis.x, xAxis.y, xAxis.z, 0, yAxis.x, yAxis.y, yAxis.z, 0,
                            zAxis.x, zAxis.y, zAxis.z, 0, 0,       0,       0,       1};
    Quaternion rotation;
    Quaternion::createFromRotationMatrix(Mat4(axes), &rotation);
    rotation.normalize();
    setRotationQuat(rotation);
}

const Mat4& Camera::getViewMatrix() const {
    const Mat4 world = getNodeToWorldTransform();
    if (world != m_viewInverse) {
        m_viewProjectionDirty = true;
        m_viewInverse = world;
        m_view = world.getInverse();
    }
    return m_view;
}

const Mat4& Camera::getViewProjectionMatrix() const {
    const Mat4& view = getViewMatrix();
    if (m_viewProjectionDirty) {
        m_viewProjectionDirty = false;
        m_viewProjection = m_projection * view;
    }
    return m_viewProjection;
}

Vec2 Camera::projectGL(const Vec3& worldPoint) const {
    const Size& window = m_director->getWinSize();
    Vec4 clip(worldPoint.x, worldPoint.y, worldPoint.z, 1);
    getViewProjectionMatrix().transformVector(&clip);
    return {(clip.x / clip.w + 1) * 0.5f * window.width, (clip.y / clip.w + 1) * 0.5f * window.height};
}

Vec3 Camera::unproject(const Vec3& windowPoint) const {
    Vec3 worldPoint;
    unproject(m_director->getWinSize(), windowPoint, &worldPoint);
    return worldPoint;
}

void Camera::unproject(const Size& viewportSize, const Vec3& windowPoint, Vec3* worldPoint) const {
    Vec4 point(2 * windowPoint.x / viewportSize.width - 1, 2 * windowPoint.y / viewportSize.height - 1,
               2 * windowPoint.z - 1, 1);
    getViewProjectionMatrix().getInverse().transformVector(&point);
    if (point.w != 0)
        point = point / point.w;
    *worldPoint = Vec3(point.x, point.y, point.z);
}

float Camera::getDepthInView(const Mat4& transform) const {
    const Mat4 view = getNodeToWorldTransform().getInverse();
    return -(view.m[2] * transform.m[12] + view.m[6] * transform.m[13] + view.m[10] * transform.m[14] + view.m[14]);
}

void Camera::setDepth(std::int8_t depth) {
    if (m_depth == depth)
        return;
    m_depth = depth;
    markOrderDirty();
}

void Camera::markOrderDirty() {
    if (m_scene)
        m_scene->m_cameraOrderDirty = true;
}

void Camera::setFrameBufferObject(FrameBuffer* frameBuffer) {
    m_frameBuffer = frameBuffer;
    markOrderDirty();
}

void Camera::setBackgroundBrush(CameraBackgroundBrush* brush) {
    m_clearBrush = brush;
    FrameDigest::noteChange();
}

void Camera::apply() const {
    if (m_frameBuffer) {
        m_frameBuffer->applyFBO();
        const auto width = static_cast<float>(m_frameBuffer->getWidth());
        const auto height = static_cast<float>(m_frameBuffer->getHeight());
        setGLViewport(m_viewport.left * width, m_viewport.bottom * height, m_viewport.width * width,
                      m_viewport.height * height);
    } else {
        FrameBuffer::applyDefault();
        setGLViewport(defaultViewport.left, defaultViewport.bottom, defaultViewport.width, defaultViewport.height);
    }
}

void Camera::clearBackground() {
    if (m_clearBrush)
        m_clearBrush->drawBackground(this);
}

int Camera::getRenderOrder() const {
    return (m_frameBuffer ? m_frameBuffer->getFID() * 256 : SCREEN_RENDER_ORDER) + m_depth;
}

void Camera::setScene(Scene* scene) {
    if (m_scene == scene)
        return;
    if (m_scene) {
        std::vector<Camera*>& cameras = m_scene->m_cameras;
        cameras.erase(std::find(cameras.begin(), cameras.end(), this));
    }
    m_scene = scene;
    if (m_scene) {
        m_scene->m_cameras.push_back(this);
        markOrderDirty();
    }
}

void Camera::onEnter() {
    if (!m_scene)
        setScene(getScene());
    Node::onEnter();
}

void Camera::onExit() {
    setScene(nullptr);
    Node::onExit();
}

void Camera::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) {
    m_viewProjectionUpdated = m_transformUpdated;
    Node::visit(renderer, parentTransform, parentFlags);
}

bool isScreenPointInRect(const Vec2& screenPoint, const Camera* camera, const Mat4& worldToLocal, const Rect& rect,
                         Vec3* hitPoint) {
    if (!camera || rect.size.width <= 0 || rect.size.height <= 0)
        return false;
    const auto toLocal = [&](float depth) {
        const Vec3 world = camera->unproject(Vec3(screenPoint.x, screenPoint.y, depth));
        Vec3 local;
        worldToLocal.transformVector(world.x, world.y, world.z, 1, &local);
        return local;
    };
    const Vec3 nearPoint = toLocal(-1);
    const Vec3 direction = toLocal(1) - nearPoint;

    // The rectangle lies in the plane z = 0 of its space.
    if (direction.z == 0)
        return false;
    const Vec3 hit = nearPoint + direction * (-nearPoint.z / direction.z);
    if (hitPoint)
        *hitPoint = hit;
    return rect.containsPoint(Vec2(hit.x, hit.y));
}

} // namespace engine
