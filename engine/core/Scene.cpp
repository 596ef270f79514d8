#include "engine/core/Scene.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerCustom.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/FrameBuffer.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/Renderer.h"

#include <algorithm>

namespace engine {

Scene* Scene::create() {
    auto scene = makeRef<Scene>();
    return scene->init() ? scene.autorelease() : nullptr;
}

Scene::Scene() : m_defaultCamera(Camera::create()) {
    Node::setIgnoreAnchorPointForPosition(true);
    Node::setAnchorPoint(Vec2(0.5f, 0.5f));
    Node::addChild(m_defaultCamera);
    m_projectionListener = m_eventDispatcher->addCustomEventListener(
        Director::EVENT_PROJECTION_CHANGED, [this](EventCustom*) { m_defaultCamera->initDefault(); });
    Camera::visitingCamera = nullptr;
}

Scene::~Scene() {
    m_eventDispatcher->removeEventListener(m_projectionListener);
    for (Camera* camera : m_cameras)
        camera->m_scene = nullptr;
}

bool Scene::init() {
    setContentSize(m_director->getWinSize());
    return true;
}

std::string Scene::getDescription() const {
    return "<Scene | tag = " + std::to_string(m_tag) + ">";
}

void Scene::removeAllChildren() {
    Node::removeAllChildren();
    Node::addChild(m_defaultCamera);
}

const std::vector<Camera*>& Scene::getCameras() {
    if (m_cameraOrderDirty) {
        std::stable_sort(m_cameras.begin(), m_cameras.end(), [](const Camera* left, const Camera* right) {
            return left->getRenderOrder() < right->getRenderOrder();
        });
        m_cameraOrderDirty = false;
    }
    return m_cameras;
}

void Scene::render(Renderer* renderer) {
    const bool hasGLView = m_director->getOpenGLView() != nullptr;
    const Mat4 transform = getNodeToParentTransform();
    const std::vector<Camera*>& cameras = getCameras();
    bool hasPicture = !hasGLView;
    // Only what one camera draws can be compared with the last frame.
    if (hasGLView && (cameras.size() != 1 || !FrameBuffer::isDefaultAlone()))
        FrameDigest::noteChange();
    for (Camera* camera : cameras) {
        if (!camera->isVisible())
            continue;
        Camera::visitingCamera = camera;
        renderer->setCullingCamera(camera == Camera::getDefaultCamera() ? camera : nullptr);
        m_director->pushMatrix(MatrixStackType::PROJECTION, camera->getViewProjectionMatrix());
        visit(renderer, transform, 0);
        if (hasPicture || renderer->beginPicture()) {
            if (hasGLView) {
                camera->apply();
                camera->clearBackground();
            }
            renderer->render();
        }
        hasPicture = true;
        m_director->popMatrix(MatrixStackType::PROJECTION);
    }
    if (!hasPicture && renderer->beginPicture())
        renderer->render();
    Camera::visitingCamera = nullptr;
    renderer->setCullingCamera(nullptr);
    FrameBuffer::applyDefault();
}

} // namespace engine
