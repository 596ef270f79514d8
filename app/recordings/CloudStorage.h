#pragma once

#include "app/net/account/Subscription.h"
#include "app/ui/FormPage.h"
#include "engine/core/RefPtr.h"

#include <cstdint>
#include <functional>
#include <string>

class UIEditCellButton;
enum class TextId;

/// The account's cloud storages and whose recordings they keep. A tap on one shows its details, where it can get
/// another camera. Main thread only.
class CloudStorage : public FormPage {
public:
    static CloudStorage* create(const engine::Size& size);

    /// The way back leads to this layout, in a scene of its own, instead of the home page.
    void setBackLayout(engine::Ref* layout);

    void onEnter() override;
    void onBack() override;

protected:
    void onReply(FrameCommand command, const Json::Value& reply) override;

private:
    bool init(const engine::Size& size);
    void requestStorageList();

    // The list
    void loadLayout();
    UIEditCellButton* addStorage(const std::string& title, const std::string& cameraName);
    void showStorage(int id);

    // Details
    void beginDetails(const std::string& cameraName);
    void addInfo(TextId title, const std::string& value);
    void addRecordingType(const std::string& plan);
    void addSaveButton(const std::function<void()>& onSave);
    void showEditStorageSpaceLayout();
    void showE2eeStorageLayout(const std::string& did);
    void addExpiry(std::uint64_t time);
    void onSaveStorageSpace();

    engine::RefPtr<engine::Node> m_backLayout;
    Subscription m_storage;               // whose details are shown
    UIEditCellButton* m_camera = nullptr; // the row that chooses a camera; null while the list is shown
};
