#include "engine/platform/LegacySettings.h"

#include "engine/core/Log.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/WholeFile.h"

#include <cstdio>
#include <tinyxml2.h>

namespace engine {

namespace {

/// The root element of the file. Null when there is no file, or none that can be read.
tinyxml2::XMLElement* readRoot(const std::string& path, tinyxml2::XMLDocument& document) {
    if (!FileUtils::getInstance()->fileExists(path))
        return nullptr;
    const std::string xml = FileUtils::getInstance()->readTextFile(path);
    if (xml.empty()) {
        log("can not read xml file");
        return nullptr;
    }
    document.Parse(xml.c_str(), xml.size());
    tinyxml2::XMLElement* root = document.RootElement();
    if (!root)
        log("read root node error");
    return root;
}

} // namespace

LegacySettings::LegacySettings(std::string path) : m_path(std::move(path)) {}

std::optional<std::string> LegacySettings::find(const std::string& key) const {
    tinyxml2::XMLDocument document;
    const tinyxml2::XMLElement* root = readRoot(m_path, document);
    if (!root)
        return std::nullopt;
    if (!root->FirstChildElement()) {
        std::remove(m_path.c_str());
        return std::nullopt;
    }
    const tinyxml2::XMLElement* setting = root->FirstChildElement(key.c_str());
    if (!setting)
        return std::nullopt;
    const tinyxml2::XMLNode* text = setting->FirstChild();
    return text ? text->Value() : "";
}

void LegacySettings::remove(const std::string& key) const {
    tinyxml2::XMLDocument document;
    tinyxml2::XMLElement* root = readRoot(m_path, document);
    tinyxml2::XMLElement* setting = root ? root->FirstChildElement(key.c_str()) : nullptr;
    if (!setting)
        return;
    root->DeleteChild(setting);
    tinyxml2::XMLPrinter printer;
    document.Print(&printer);
    // The file may still hold secrets.
    writeFileAtomically(m_path, {printer.CStr(), static_cast<std::size_t>(printer.CStrSize()) - 1}, 0600);
}

} // namespace engine
