#pragma once

#include "app/net/EventCustonListenerManager.h"
#include "app/ui/BaseLayout.h"

#include <set>
#include <vector>

namespace engine::ui {
class ImageView;
class ListView;
} // namespace engine::ui

/// The home page: a tile for each device of the account, under the security state of the home. Main thread only.
class Main : public BaseLayout, public ovq::EventCustomDelegate {
public:
    static Main* create(engine::Size size);

    /// Side by side in rows from the top, as many in a row as the width holds.
    static engine::ui::Layout* createIconGrid(const std::vector<engine::ui::Widget*>& tiles, float width);

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

    /// Follows the account's devices if they have changed, and the security state.
    void refresh() override;
    void backView() override;
    void onMenuKey() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    bool init(engine::Size size);
    using BaseLayout::init;
    void loadLayer();

    void reloadHome();
    /// With the next frame, once for all that changes until then.
    void loadCameraList() { m_gridOutdated = true; }
    void rebuildGrid();
    std::vector<engine::ui::Widget*> createTiles();
    void updateSecurityState();

    void cameraClickEvent(engine::Ref* sender);
    void hubClickEvent(engine::Ref* sender);
    void addCameraClickEvent(engine::Ref* sender);
    void securityClickEvent(engine::Ref* sender);

    // Children, null until the page first enters the stage
    engine::ui::ListView* m_listView = nullptr;
    engine::ui::ImageView* m_securityIcon = nullptr;

    bool m_gridOutdated = false;
    std::set<unsigned> m_askedSensors; // for their state, on this visit
    int m_replyCount = 0;              // lists of cameras and hubs since the page was last loaded
};
