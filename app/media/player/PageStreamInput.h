#pragma once

#include "app/media/player/PlayerInput.h"

class PageLink;

/// Plays the units that the page hands out.
class PageStreamInput : public PlayerInput {
public:
    explicit PageStreamInput(PageLink& page);

    bool open() override;
    Result read(AVPacket& packet) override;

private:
    PageLink& m_page;
};
