#pragma once

#include "app/ui/PageToCome.h"
#include "engine/core/RefPtr.h"

/// The account's cloud storages. Main thread only.
class CloudStorage : public PageToCome {
public:
    static CloudStorage* create(const engine::Size& size);

    /// The way back leads to this layout, in a scene of its own, instead of the home page.
    void setBackLayout(engine::Ref* layout);

    void onBack() override;

private:
    engine::RefPtr<engine::Node> m_backLayout;
};
