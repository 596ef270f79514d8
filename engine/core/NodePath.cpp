#if defined(__GNUC__) && !defined(__clang__)
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized" // false alarms about std::regex when sanitizers are on
#endif

#include "engine/core/NodePath.h"

#include "engine/core/Node.h"

#include <algorithm>

namespace engine {

NodePath::NodePath(std::string path) {
    m_wholeSubtree = path.size() > 2 && path.starts_with("//");
    const bool belowAnyChild = path.size() > 3 && path.ends_with("/..");
    if (m_wholeSubtree)
        path.erase(0, 2);
    if (belowAnyChild) {
        path.erase(path.size() - std::min<std::size_t>(path.size(), 3)); // "//.." has only two left
        path.insert(0, "[[:alnum:]]+/");
    }
    std::size_t begin = 0;
    for (std::size_t slash; (slash = path.find('/', begin)) != std::string::npos; begin = slash + 1)
        m_names.emplace_back(path.substr(begin, slash - begin));
    m_names.emplace_back(path.substr(begin));
}

void NodePath::search(const Node& root, const Callback& callback) const {
    if (m_wholeSubtree)
        searchSubtree(root, callback);
    else
        searchChildren(root, m_names, callback);
}

bool NodePath::searchChildren(const Node& node, Names names, const Callback& callback) {
    const Vector<Node*> children = node.getChildren();
    return std::any_of(children.begin(), children.end(), [&](Node* child) {
        if (!std::regex_match(child->getName(), names.front()))
            return false;
        return names.size() == 1 ? callback(child) : searchChildren(*child, names.subspan(1), callback);
    });
}

bool NodePath::searchSubtree(const Node& node, const Callback& callback) const {
    if (searchChildren(node, m_names, callback))
        return true;
    const Vector<Node*> children = node.getChildren();
    return std::any_of(children.begin(), children.end(),
                       [&](const Node* child) { return searchSubtree(*child, callback); });
}

} // namespace engine
