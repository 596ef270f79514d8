#include "engine/core/ObjectFactory.h"

namespace engine {

ObjectFactory::TypeInfo::TypeInfo(const std::string& name, Creator create) : name(name), create(create) {
    getInstance()->registerType(*this);
}

ObjectFactory* ObjectFactory::getInstance() {
    // Never destroyed: static objects of any source may still use it at exit.
    static auto* const instance = new ObjectFactory;
    return instance;
}

void ObjectFactory::registerType(const TypeInfo& type) {
    m_types.emplace(type.name, type);
}

Ref* ObjectFactory::createObject(const std::string& name) const {
    const auto type = m_types.find(name);
    return type == m_types.end() ? nullptr : type->second.create();
}

} // namespace engine
