#pragma once

#include <functional>
#include <regex>
#include <span>
#include <string>
#include <vector>

namespace engine {

class Node;

/// A pattern of node names, as described at `Node::enumerateChildren`.
class NodePath {
public:
    /// Returns true to end the search.
    using Callback = std::function<bool(Node*)>;

    explicit NodePath(std::string path);

    /// Offers the matching descendants of `root`. The callback may change the tree.
    void search(const Node& root, const Callback& callback) const;

private:
    using Names = std::span<const std::regex>;

    static bool searchChildren(const Node& node, Names names, const Callback& callback);
    bool searchSubtree(const Node& node, const Callback& callback) const;

    std::vector<std::regex> m_names; // one for each level
    bool m_wholeSubtree = false;
};

} // namespace engine
