#pragma once

#include "engine/core/Node.h"

#include <vector>

namespace engine {

class Camera;
class EventListenerCustom;

/// The root of a screen's node tree, as large as the window. The director enters it, draws it once per frame and
/// exits it; the scene draws its tree once for each visible camera inside it.
class Scene : public Node {
public:
    static Scene* create();

    Scene();
    ~Scene() override;

    bool init() override;
    std::string getDescription() const override;

    /// Keeps the default camera.
    void removeAllChildren() override;

    /// The cameras that have entered, in the order in which they draw. Not retained.
    const std::vector<Camera*>& getCameras();
    /// Stays usable after it was taken out of the scene's children.
    Camera* getDefaultCamera() const { return m_defaultCamera.get(); }

    /// Without a GL view this only brings the transforms up to date.
    void render(Renderer* renderer);

private:
    friend class Camera; // enters and leaves the list

    std::vector<Camera*> m_cameras;
    bool m_cameraOrderDirty = true;
    RefPtr<Camera> m_defaultCamera;
    RefPtr<EventListenerCustom> m_projectionListener;
};

} // namespace engine
