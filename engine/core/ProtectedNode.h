#pragma once

#include "engine/core/Node.h"

namespace engine {

/// A node with a second list of children that the ordinary child operations don't see: widgets keep their own
/// decoration there, apart from the application's children. Main thread only.
///
/// The lists are not merged by Z. Drawn in turn: ordinary children below 0, protected ones below 0, the node itself,
/// the other protected children, the other ordinary children.
class ProtectedNode : public Node {
public:
    static ProtectedNode* create();

    ~ProtectedNode() override;

    virtual void addProtectedChild(Node* child);
    virtual void addProtectedChild(Node* child, int localZOrder);
    virtual void addProtectedChild(Node* child, int localZOrder, int tag);
    virtual Node* getProtectedChildByTag(int tag) const;
    virtual void removeProtectedChild(Node* child, bool cleanup = true);
    virtual void removeProtectedChildByTag(int tag, bool cleanup = true);
    virtual void removeAllProtectedChildren();
    virtual void removeAllProtectedChildrenWithCleanup(bool cleanup);
    virtual void reorderProtectedChild(Node* child, int localZOrder);
    virtual void sortAllProtectedChildren();
    void reorderChild(Node* child, int localZOrder) override;

    void onEnter() override;
    void onEnterTransitionDidFinish() override;
    void onExitTransitionDidStart() override;
    void onExit() override;
    void cleanup() override;

    using Node::visit;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) override;

    /// Protected children follow the displayed values even where the node doesn't cascade.
    void updateDisplayedOpacity(std::uint8_t parentOpacity) override;
    void updateDisplayedColor(const Color3B& parentColor) override;
    void setCameraMask(unsigned short mask, bool applyToChildren = true) override;

protected:
    void disableCascadeOpacity() override;
    void disableCascadeColor() override;

    Vector<Node*> m_protectedChildren;
    bool m_reorderProtectedChildDirty = false;
};

} // namespace engine
