#pragma once

#include "app/ui/widgets/PopListItem.h"

#include <functional>
#include <string>

/// A suggestion of a `SearchListView`: a row that can be tapped. Its tag is the entry's number. Main thread only.
class SearchItem : public PopListItem {
public:
    static SearchItem* create(const engine::Size& size, const std::string& text);

    using PopListItem::init;
    bool init(const engine::Size& size) override;

    /// Runs with the row.
    void setSelectCallback(const std::function<void(engine::Ref*)>& callback) { m_clickCallback = callback; }

private:
    std::function<void(engine::Ref*)> m_clickCallback;
};
