#pragma once

#include "app/net/account/AccountRecords.h"
#include "engine/ui/Layout.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Json {
class Value;
}

class SearchListView;
class UIEditCellButton;
enum class FrameCommand : std::uint8_t;
struct SearchEntry;

/// The maker and model of a camera, out of those that the service knows. Main thread only.
class ModelForm : public engine::ui::Layout {
public:
    struct Actions {
        std::function<void(FrameCommand command, const Json::Value& body)> request;
        std::function<void(SearchListView* list)> showList;
    };
    static ModelForm* create(float width, const Actions& actions);

    /// Unless the account has them already.
    void requestVendors();
    void takeVendors(const Json::Value& reply);
    void takeModels(const Json::Value& reply);

    bool hasVendor() const { return m_vendor.id != -1; }
    /// What asks for the model's streams; nothing while the model isn't known.
    std::optional<Json::Value> createStreamRequest() const;

private:
    struct Model {
        int id = -1; // its place in the service's list
        std::string vendorName;
        std::string number;
    };

    void load();
    void requestModels();
    void onVendorTapped();
    void onModelTapped();
    void onVendorPicked(const SearchEntry& entry);
    void onModelPicked(const SearchEntry& entry);
    void openList(const UIEditCellButton& row, const std::vector<SearchEntry>& entries,
                  const std::function<void(const SearchEntry&)>& onPicked);

    Actions m_actions;
    VendorEntry m_vendor; // without an id for an unknown one
    Model m_model;
    std::vector<Model> m_models; // of the vendor that was asked for last

    // Children
    UIEditCellButton* m_vendorRow = nullptr;
    UIEditCellButton* m_modelRow = nullptr;
};
