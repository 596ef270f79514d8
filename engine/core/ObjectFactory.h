#pragma once

#include <string>
#include <unordered_map>

namespace engine {

class Ref;

/// Makes objects by the name of their class. Classes register themselves with a static TypeInfo, before main() runs.
class ObjectFactory {
public:
    using Creator = Ref* (*)();

    struct TypeInfo {
        /// Registers the class; the creator gives a new, autoreleased object.
        TypeInfo(const std::string& name, Creator create);

        std::string name;
        Creator create;
    };

    static ObjectFactory* getInstance();

    /// The first registration of a name stays.
    void registerType(const TypeInfo& type);
    /// Null for an unknown name.
    Ref* createObject(const std::string& name) const;

private:
    std::unordered_map<std::string, TypeInfo> m_types;
};

} // namespace engine
