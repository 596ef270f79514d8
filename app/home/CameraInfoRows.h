#pragma once

#include "app/home/CameraStorageRows.h"
#include "app/net/CameraHubEntry.h"
#include "app/net/account/AccountRecords.h"
#include "engine/ui/Layout.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class BaseLayout;
class ItemPopEditBox;
class ItemSwitchButtonStd;
class UIEditCellButton;
enum class TextId;

/// What the service knows of an IP camera, as rows of its settings page. Main thread only.
class CameraInfoRows : public engine::ui::Layout {
public:
    struct Actions {
        std::function<void()> showAlarmTrigger;
        std::function<void()> forwardPort;
        std::function<void()> removeCamera;
    };

    static CameraInfoRows* create(BaseLayout& page, const CameraRecord& camera, const std::vector<CameraHubEntry>& hubs,
                                  const Actions& actions);

    /// Shows what other pages have changed since: the schedule and the cloud storage.
    void refresh();

    /// The hub that the camera belongs to.
    const CameraHubEntry& getHub() const { return m_hub; }

    /// The text that asks for what is missing; none when the camera can be saved.
    std::optional<TextId> findMissing() const;
    /// The body that saves the camera. What no row shows stays as it was.
    Json::Value createEditRequest() const;
    StorageChoice getStorage() const { return m_storage->getChoice(); }

    // The port that leads from the internet to the camera. Only cameras without a hub have one.

    const std::string& getVideoIp() const;
    const std::string& getVideoPort() const;
    const std::string& getPublicPort() const;
    void setPublicIp(const std::string& address);

private:
    using Options = std::vector<std::pair<std::string, std::string>>;

    void load(BaseLayout& page, const std::vector<CameraHubEntry>& hubs, const Actions& actions);
    void addHub(const std::vector<CameraHubEntry>& hubs);
    void addRecording(BaseLayout& page);
    void addVideo(const Actions& actions);
    void addSnapshot();
    void addRouter(const Actions& actions);

    ItemPopEditBox* addText(TextId title, const std::string& value, std::optional<TextId> hint = std::nullopt);
    UIEditCellButton* addChoice(TextId title, const Options& options, const std::string& key);
    /// Runs the action in place of a list of options.
    UIEditCellButton* addLink(TextId title, float height, const std::function<void()>& action);
    void addButton(TextId title, const engine::Size& size, const std::string& image,
                   const std::function<void()>& action);
    void addSpace(float height);

    void writeTo(CameraParameters& parameters) const;

    CameraRecord m_camera;
    CameraHubEntry m_hub;

    // Children; the last two are null for cameras of a hub
    ItemPopEditBox* m_name = nullptr;
    UIEditCellButton* m_alarmMode = nullptr;
    UIEditCellButton* m_schedule = nullptr;
    CameraStorageRows* m_storage = nullptr;
    UIEditCellButton* m_sensorType = nullptr;
    ItemPopEditBox* m_videoIp = nullptr;
    ItemPopEditBox* m_videoPort = nullptr;
    UIEditCellButton* m_videoProtocol = nullptr;
    ItemPopEditBox* m_videoAddress = nullptr;
    ItemPopEditBox* m_username = nullptr;
    ItemPopEditBox* m_password = nullptr;
    ItemSwitchButtonStd* m_flip = nullptr;
    ItemPopEditBox* m_snapshotPort = nullptr;
    ItemPopEditBox* m_snapshotUrl = nullptr;
    ItemPopEditBox* m_publicIp = nullptr;
    ItemPopEditBox* m_publicPort = nullptr;
};
