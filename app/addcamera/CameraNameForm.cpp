#include "app/addcamera/CameraNameForm.h"

#include "app/foundation/LangText.h"
#include "app/ui/widgets/ItemPopEditBox.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/SectionHeader.h"
#include "app/ui/widgets/SelectItem.h"
#include "app/ui/widgets/UITemplateLayout.h"

using namespace engine;

CameraNameForm* CameraNameForm::create(float width) {
    auto form = makeRef<CameraNameForm>();
    if (!form->init())
        return nullptr;
    form->setContentSize({width, 0});
    form->load();
    return form.autorelease();
}

void CameraNameForm::load() {
    m_name = ItemPopEditBox::create(getLangText(TextId::CAMERA_NAME), "");
    addChild(m_name);
    addChild(createSectionHeader(TextId::LOCATION, 100));
    choose(addChoice(TextId::INTERIOR_CAMERA, INTERIOR_SENSOR));
    addChoice(TextId::PERIMETER_CAMERA, PERIMETER_SENSOR);
    addChoice(TextId::NONE, BYPASSED_SENSOR);
    layoutChildrenVertically(this);
}

SelectItem* CameraNameForm::addChoice(TextId text, SensorType sensorType) {
    auto* item = SelectItem::createRow({m_contentSize.width, 60}, getLangText(text), "tool-unselect-icon.png",
                                       "tool-select-icon.png");
    item->setTag(sensorType);
    item->addClickEventListener([this, item](Ref*) { choose(item); });
    addChild(item);
    addChild(UITemplateLayout::createSeparator(m_contentSize.width));
    return item;
}

void CameraNameForm::choose(SelectItem* item) {
    if (m_sensorItem)
        m_sensorItem->setSelected(false);
    m_sensorItem = item;
    m_sensorItem->setSelected(true);
}

const std::string& CameraNameForm::getCameraName() const {
    return m_name->getValue();
}

SensorType CameraNameForm::getSensorType() const {
    return static_cast<SensorType>(m_sensorItem->getTag());
}
