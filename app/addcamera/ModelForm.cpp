#include "app/addcamera/ModelForm.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/FrameCommands.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/SearchItem.h"
#include "app/ui/widgets/SearchListView.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "app/ui/widgets/UITemplateLayout.h"

#include <algorithm>

using namespace engine;

namespace {

constexpr int MOST_ROWS = 1000;

bool hasName(const std::string& name) {
    return !name.empty() && name != " " && !findIgnoreCase(name, "unknown");
}

SearchEntry unknownEntry() {
    return {-1, getLangText(TextId::UNKNOWN)};
}

} // namespace

ModelForm* ModelForm::create(float width, const Actions& actions) {
    auto form = makeRef<ModelForm>();
    if (!form->init())
        return nullptr;
    form->setContentSize({width, 0});
    form->m_actions = actions;
    form->load();
    return form.autorelease();
}

void ModelForm::load() {
    const auto add = [this](const char* icon, TextId title, void (ModelForm::*onTap)()) {
        auto* row = UIEditCellButton::createIconValueCell({m_contentSize.width, 100}, icon, getLangText(title),
                                                          getLangText(TextId::UNKNOWN), {});
        row->setSelectCallback([this, onTap](Ref*) { (this->*onTap)(); });
        addChild(row);
        addChild(UITemplateLayout::createSeparator(m_contentSize.width));
        return row;
    };
    m_vendorRow = add("manufacturer-icon.png", TextId::MANUFACTURER, &ModelForm::onVendorTapped);
    m_modelRow = add("product-icon.png", TextId::MODEL, &ModelForm::onModelTapped);
    layoutChildrenVertically(this);
}

// The service's lists

void ModelForm::requestVendors() {
    if (!AccountData::getInstance()->getVendorList().empty())
        return;
    MYJson::Value body;
    body["vendorName"] = "";
    m_actions.request(FrameCommand::SOURCE_VENDOR_SEARCH, body);
}

void ModelForm::requestModels() {
    MYJson::Value body;
    body["vendorName"] = m_vendor.name;
    body["modelNo"] = "";
    m_actions.request(FrameCommand::SOURCE_MODEL_SEARCH, body);
}

void ModelForm::takeVendors(const MYJson::Value& reply) {
    std::vector<VendorEntry> vendors;
    const MYJson::Value& list = jsonMember(reply, "data");
    for (unsigned i = 0; i < list.size(); ++i)
        if (const std::string name = jsonText(jsonElement(list, i), "vendor_name"); hasName(name))
            vendors.push_back({static_cast<int>(i), name});
    AccountData::getInstance()->setVendorList(vendors);
}

void ModelForm::takeModels(const MYJson::Value& reply) {
    m_models.clear();
    const MYJson::Value& list = jsonMember(reply, "data");
    for (unsigned i = 0; i < list.size(); ++i)
        if (const std::string number = jsonText(jsonElement(list, i), "model_no"); hasName(number))
            m_models.push_back({static_cast<int>(i), m_vendor.name, number});
}

std::optional<MYJson::Value> ModelForm::createStreamRequest() const {
    if (m_vendor.id == -1 || m_model.id == -1)
        return std::nullopt;
    MYJson::Value body;
    body["vendorName"] = m_model.vendorName;
    body["modelNo"] = m_model.number;
    return body;
}

// Choices

void ModelForm::onVendorTapped() {
    const std::vector<VendorEntry> vendors = AccountData::getInstance()->getVendorList();
    if (vendors.empty())
        return requestVendors();
    std::vector<SearchEntry> entries = {unknownEntry()};
    for (const VendorEntry& vendor : vendors)
        entries.push_back({vendor.id, vendor.name});
    openList(*m_vendorRow, entries, [this](const SearchEntry& entry) { onVendorPicked(entry); });
}

void ModelForm::onVendorPicked(const SearchEntry& entry) {
    m_vendor = {entry.number, entry.text};
    m_vendorRow->setValue(entry.text);
    m_vendorRow->fitValue();
    m_modelRow->setValue("");
    m_model = {};
    if (m_vendor.id == -1)
        return;
    m_models.clear();
    requestModels();
}

void ModelForm::onModelTapped() {
    if (m_vendor.name.empty())
        return showText(TextId::SELECT_MANUFACTURER);
    if (m_models.empty() && m_vendor.id != -1)
        return requestModels();
    std::vector<SearchEntry> entries = {unknownEntry()};
    for (const Model& model : m_models)
        entries.push_back({model.id, model.number});
    openList(*m_modelRow, entries, [this](const SearchEntry& entry) { onModelPicked(entry); });
}

void ModelForm::onModelPicked(const SearchEntry& entry) {
    m_modelRow->setValue(entry.text);
    m_modelRow->fitValue();
    const auto model =
        std::find_if(m_models.begin(), m_models.end(), [&entry](const Model& each) { return each.id == entry.number; });
    m_model = model == m_models.end() ? Model() : *model;
}

void ModelForm::openList(const UIEditCellButton& row, const std::vector<SearchEntry>& entries,
                         const std::function<void(const SearchEntry&)>& onPicked) {
    auto* list = SearchListView::createForPage();
    for (const SearchEntry& entry : entries)
        list->addEntry(entry);
    list->showEntries(MOST_ROWS);
    list->showFilteredEntries();
    list->setCurrentText(row.getValue());
    list->setSelectCallback([list, onPicked](Ref*) {
        if (SearchItem* item = list->getSelectedItem())
            onPicked({item->getTag(), item->getText()});
        list->removeFromParent();
    });
    m_actions.showList(list);
}
