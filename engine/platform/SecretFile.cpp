#include "engine/platform/SecretFile.h"

#include "engine/platform/FileUtils.h"
#include "engine/platform/PropertyList.h"
#include "engine/platform/WholeFile.h"

namespace engine {

SecretFile::SecretFile(std::string path) : m_path(std::move(path)) {}

bool SecretFile::load(Secrets& secrets) {
    const std::string xml = FileUtils::getInstance()->readTextFile(m_path);
    const Value list = PropertyList::parse(xml, PropertyList::DataElements::AS_STRINGS);
    for (const auto& [key, secret] : list.asValueMap())
        secrets.insert_or_assign(key, secret.asString());
    return true;
}

bool SecretFile::store(const std::string& key, const std::string& secret) {
    Secrets secrets;
    load(secrets);
    secrets.insert_or_assign(key, secret);
    return write(secrets);
}

bool SecretFile::remove(const std::string& key) {
    Secrets secrets;
    load(secrets);
    return secrets.erase(key) == 0 || write(secrets);
}

bool SecretFile::write(const Secrets& secrets) const {
    if (secrets.empty())
        return FileUtils::getInstance()->removeFile(m_path);
    return writeFileAtomically(m_path, PropertyList::serialize(ValueMap(secrets.begin(), secrets.end())), 0600);
}

} // namespace engine
