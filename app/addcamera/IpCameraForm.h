#pragma once

#include "engine/ui/Layout.h"

#include <optional>
#include <string>

class ItemPopEditBox;
class UIEditCellButton;
enum class TextId;
struct NewIpCamera;

/// How a camera's picture is reached, for the user to complete. Main thread only.
class IpCameraForm : public engine::ui::Layout {
public:
    static IpCameraForm* create(float width);

    void show(const NewIpCamera& camera);
    /// The text that asks for what is missing; none when all is there.
    std::optional<TextId> findMissing() const;
    void writeTo(NewIpCamera& camera) const;

private:
    void load();
    ItemPopEditBox* addText(TextId title, TextId hint);

    // Children
    ItemPopEditBox* m_ip = nullptr;
    ItemPopEditBox* m_username = nullptr;
    ItemPopEditBox* m_password = nullptr;
    UIEditCellButton* m_protocol = nullptr;
    ItemPopEditBox* m_port = nullptr;
    ItemPopEditBox* m_videoAddress = nullptr;
    ItemPopEditBox* m_snapshotPort = nullptr;
    ItemPopEditBox* m_snapshotAddress = nullptr;
};
