#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/core/LocalTransform.h"
#include "engine/core/NodeServices.h"
#include "engine/core/Vector.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>

namespace engine {

struct AffineTransform;
class Camera;
class Component;
class ComponentContainer;
class Director;
class GLProgram;
class GLProgramState;
class Renderer;
class Scene;
class Touch;

/// The element of the scene graph: an ordered tree of children, a transform, a colour, and (see `NodeServices`) a
/// target for timers, actions and event listeners. Main thread only.
///
/// Local Z orders the siblings: children below 0 are drawn behind their parent, all others in front of it.
/// Rotations and skews are in degrees, clockwise; positions and sizes in points, with y upwards.
class Node : public NodeServices {
public:
    /// What a visit hands down the tree. A node adds to its parent's flags and never takes any away.
    enum VisitFlags : std::uint32_t {
        FLAG_TRANSFORM_DIRTY = 1,
        FLAG_CONTENT_SIZE_DIRTY = 2,
        FLAGS_DIRTY_MASK = FLAG_TRANSFORM_DIRTY | FLAG_CONTENT_SIZE_DIRTY,
        FLAG_RENDER_AS_3D = 8, // sort what is drawn by its distance from the camera
    };

    static constexpr int INVALID_TAG = -1;

    static Node* create();

    Node();
    ~Node() override;
    Node(const Node&) = delete;
    Node& operator=(const Node&) = delete;

    virtual bool init() { return true; }
    virtual std::string getDescription() const;

    /// @name Order
    /// @{
    virtual void setLocalZOrder(int localZOrder);
    virtual int getLocalZOrder() const { return m_localZOrder; }
    /// Draws the node before or after the whole scene's nodes at 0, whatever their place in the tree.
    virtual void setGlobalZOrder(float globalZOrder);
    virtual float getGlobalZOrder() const { return m_globalZOrder; }
    /// Settles the order of siblings with the same local Z.
    void setOrderOfArrival(int orderOfArrival) { m_orderOfArrival = orderOfArrival; }
    /// @}

    /// @name Geometry
    /// @{
    virtual void setScaleX(float scaleX);
    virtual float getScaleX() const { return m_localTransform.getScale().x; }
    virtual void setScaleY(float scaleY);
    virtual float getScaleY() const { return m_localTransform.getScale().y; }
    virtual void setScaleZ(float scaleZ);
    virtual float getScaleZ() const { return m_localTransform.getScale().z; }
    virtual void setScale(float scale);
    virtual void setScale(float scaleX, float scaleY);
    /// The x scale; the others may differ.
    virtual float getScale() const { return m_localTransform.getScale().x; }

    virtual void setPosition(const Vec2& position) { setPosition(position.x, position.y); }
    virtual void setPosition(float x, float y);
    virtual const Vec2& getPosition() const { return m_localTransform.getPosition(); }
    virtual void getPosition(float* x, float* y) const;
    virtual void setPositionX(float x) { setPosition(x, getPositionY()); }
    virtual float getPositionX() const { return m_localTransform.getPosition().x; }
    virtual void setPositionY(float y) { setPosition(getPositionX(), y); }
    virtual float getPositionY() const { return m_localTransform.getPosition().y; }
    virtual void setPositionZ(float z);
    virtual float getPositionZ() const { return m_localTransform.getPositionZ(); }
    virtual void setPosition3D(const Vec3& position);
    virtual Vec3 getPosition3D() const;
    /// A position as a fraction of the parent's size. The next visit resolves it, and again whenever that size changes.
    virtual void setNormalizedPosition(const Vec2& position);
    virtual const Vec2& getNormalizedPosition() const { return m_normalizedPosition; }

    virtual void setSkewX(float skewX);
    virtual float getSkewX() const { return m_localTransform.getSkewX(); }
    virtual void setSkewY(float skewY);
    virtual float getSkewY() const { return m_localTransform.getSkewY(); }

    /// The point of the node that stands at its position and that it turns about, as a fraction of its size.
    virtual void setAnchorPoint(const Vec2& anchorPoint);
    virtual const Vec2& getAnchorPoint() const { return m_anchorPoint; }
    virtual const Vec2& getAnchorPointInPoints() const { return m_localTransform.getAnchor(); }
    /// The node turns and scales about its anchor still, but its lower left corner stands at the position.
    virtual void setIgnoreAnchorPointForPosition(bool ignore);
    virtual bool isIgnoreAnchorPointForPosition() const { return m_localTransform.isPlacedByCorner(); }

    virtual void setContentSize(const Size& contentSize);
    virtual const Size& getContentSize() const { return m_contentSize; }

    virtual void setRotation(float degrees);
    virtual float getRotation() const { return m_localTransform.getRotationSkewX(); }
    /// Degrees about x, y and z.
    virtual void setRotation3D(const Vec3& degrees);
    virtual Vec3 getRotation3D() const { return m_localTransform.getRotation3D(); }
    virtual void setRotationQuat(const Quaternion& rotation);
    virtual const Quaternion& getRotationQuat() const { return m_localTransform.getRotationQuat(); }
    /// Shears along x by turning only the y axis; the other one shears along y. Equal values make a plain rotation.
    virtual void setRotationSkewX(float degrees);
    virtual float getRotationSkewX() const { return m_localTransform.getRotationSkewX(); }
    virtual void setRotationSkewY(float degrees);
    virtual float getRotationSkewY() const { return m_localTransform.getRotationSkewY(); }

    /// A hidden node hides its whole subtree.
    virtual void setVisible(bool visible);
    virtual bool isVisible() const { return m_visible; }

    /// The axis-aligned bounds in the parent's space.
    virtual Rect getBoundingBox() const;
    /// @}

    /// @name Children
    /// @{
    virtual void addChild(Node* child);
    virtual void addChild(Node* child, int localZOrder);
    virtual void addChild(Node* child, int localZOrder, int tag);
    virtual void addChild(Node* child, int localZOrder, const std::string& name);

    virtual Node* getChildByTag(int tag) const;
    virtual Node* getChildByName(const std::string& name) const;
    /// Calls `callback` for each descendant whose path matches, until it returns true. Each name in the path is a
    /// regular expression for a whole name and '/' steps down one level. A leading "//" searches the whole subtree;
    /// a trailing "/.." looks for the name below every child whose name is alphanumeric.
    virtual void enumerateChildren(const std::string& path, std::function<bool(Node*)> callback) const;
    /// In drawing order once sorted.
    virtual Vector<Node*>& getChildren() { return m_children; }
    virtual const Vector<Node*>& getChildren() const { return m_children; }
    virtual std::ptrdiff_t getChildrenCount() const;

    /// Only links the node to its parent; `addChild` does the rest.
    virtual void setParent(Node* parent);
    virtual Node* getParent() { return m_parent; }
    virtual const Node* getParent() const { return m_parent; }
    /// The scene at the root of the tree; null for the scene itself and outside any.
    virtual Scene* getScene() const;

    /// A node removed without cleanup keeps its timers and actions, paused until it enters again.
    /// Whatever is removed lives until the end of the frame: operations that call the application need not hold on to
    /// their node.
    virtual void removeFromParent() { removeFromParentAndCleanup(true); }
    virtual void removeFromParentAndCleanup(bool cleanup);
    virtual void removeChild(Node* child, bool cleanup = true);
    virtual void removeChildByTag(int tag, bool cleanup = true);
    virtual void removeChildByName(const std::string& name, bool cleanup = true);
    virtual void removeAllChildren() { removeAllChildrenWithCleanup(true); }
    virtual void removeAllChildrenWithCleanup(bool cleanup);

    /// Puts the child behind all siblings with that local Z. Takes effect when the children are next sorted.
    virtual void reorderChild(Node* child, int localZOrder);
    virtual void sortAllChildren();
    /// @}

    /// @name Labels for the application
    /// @{
    virtual int getTag() const { return m_tag; }
    virtual void setTag(int tag) { m_tag = tag; }
    virtual std::string getName() const { return m_name; }
    virtual void setName(const std::string& name);
    virtual void* getUserData() { return m_userData; }
    virtual const void* getUserData() const { return m_userData; }
    virtual void setUserData(void* userData) { m_userData = userData; }
    virtual Ref* getUserObject() { return m_userObject.get(); }
    virtual const Ref* getUserObject() const { return m_userObject.get(); }
    virtual void setUserObject(Ref* userObject);
    /// @}

    /// @name Life cycle
    /// Called by the parent, or by the director for a scene. Overrides call the base class. They and the callbacks
    /// may add and remove nodes, this one included.
    /// @{
    virtual void onEnter();
    virtual void onEnterTransitionDidFinish();
    virtual void onExitTransitionDidStart();
    virtual void onExit();
    /// Ends the timers and actions of the whole subtree. Listeners stay until the node is destroyed.
    virtual void cleanup();

    void setOnEnterCallback(std::function<void()> callback) { m_onEnterCallback = std::move(callback); }
    void setOnExitCallback(std::function<void()> callback) { m_onExitCallback = std::move(callback); }
    void setOnEnterTransitionDidFinishCallback(std::function<void()> callback);
    void setOnExitTransitionDidStartCallback(std::function<void()> callback);
    /// @}

    /// @name Drawing
    /// @{
    /// Queues the node's own render commands; children draw themselves.
    virtual void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {}
    virtual void draw();
    /// Brings the transforms up to date and draws the subtree. `renderer` is null while no GL view is attached.
    virtual void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags);
    /// Draws the subtree outside its scene's own visit, below the director's current model-view matrix.
    virtual void visit();
    /// Brings vertices up to date that are kept in the space of a node above, for the whole subtree.
    virtual void updateTransform();

    /// The program that a drawable draws with, and the values of its uniforms. Null for a node that draws nothing.
    virtual void setGLProgramState(GLProgramState* programState);
    GLProgramState* getGLProgramState() const { return m_glProgramState.get(); }
    /// Takes the state that all users of the program share.
    virtual void setGLProgram(GLProgram* program);
    GLProgram* getGLProgram() const;

    /// Which cameras draw this node: those whose flag shares a bit with the mask. Children decide for themselves.
    virtual void setCameraMask(unsigned short mask, bool applyToChildren = true);
    unsigned short getCameraMask() const { return m_cameraMask; }
    bool isVisibleToCurrentCamera() const;
    /// @}

    /// @name Transforms
    /// @{
    virtual const Mat4& getNodeToParentTransform() const { return m_localTransform.getMatrix(); }
    virtual AffineTransform getNodeToParentAffineTransform() const;
    /// Into the space of `ancestor`; null stands for the world.
    virtual Mat4 getNodeToParentTransform(Node* ancestor) const;
    virtual AffineTransform getNodeToParentAffineTransform(Node* ancestor) const;
    /// Holds until the next change of the geometry.
    virtual void setNodeToParentTransform(const Mat4& transform);
    virtual const Mat4& getParentToNodeTransform() const { return m_localTransform.getInverse(); }
    virtual AffineTransform getParentToNodeAffineTransform() const;
    virtual Mat4 getNodeToWorldTransform() const { return getNodeToParentTransform(nullptr); }
    virtual AffineTransform getNodeToWorldAffineTransform() const;
    virtual Mat4 getWorldToNodeTransform() const;
    virtual AffineTransform getWorldToNodeAffineTransform() const;

    Vec2 convertToNodeSpace(const Vec2& worldPoint) const;
    Vec2 convertToWorldSpace(const Vec2& nodePoint) const;
    Vec2 convertTouchToNodeSpace(Touch* touch) const;
    /// @}

    /// @name Components
    /// @{
    Component* getComponent(const std::string& name) const;
    /// False when the node has a component of that name.
    virtual bool addComponent(Component* component);
    virtual bool removeComponent(const std::string& name);
    virtual bool removeComponent(Component* component);
    virtual void removeAllComponents();
    /// Runs the components. Called every frame after `scheduleUpdate`, with the seconds since the last one.
    virtual void update(float seconds);
    /// @}

    /// @name Colour and opacity
    /// The displayed values are the node's own times its parent's, where the parent cascades.
    /// @{
    virtual std::uint8_t getOpacity() const { return m_realOpacity; }
    virtual std::uint8_t getDisplayedOpacity() const { return m_displayedOpacity; }
    virtual void setOpacity(std::uint8_t opacity);
    virtual void updateDisplayedOpacity(std::uint8_t parentOpacity);
    virtual bool isCascadeOpacityEnabled() const { return m_cascadeOpacityEnabled; }
    virtual void setCascadeOpacityEnabled(bool enabled);

    virtual const Color3B& getColor() const { return m_realColor; }
    virtual const Color3B& getDisplayedColor() const { return m_displayedColor; }
    virtual void setColor(const Color3B& color);
    virtual void updateDisplayedColor(const Color3B& parentColor);
    virtual bool isCascadeColorEnabled() const { return m_cascadeColorEnabled; }
    virtual void setCascadeColorEnabled(bool enabled);

    /// Whether the opacity is multiplied into the colour, as premultiplied textures need it.
    virtual void setOpacityModifyRGB(bool modify) {}
    virtual bool isOpacityModifyRGB() const { return false; }
    /// @}

protected:
    virtual void updateCascadeOpacity();
    virtual void disableCascadeOpacity();
    virtual void updateCascadeColor();
    virtual void disableCascadeColor();
    /// For drawables: the displayed colour or opacity changed.
    virtual void updateColor() {}
    /// The displayed colour and opacity as the vertices of a drawable have them.
    Color4B getVertexColor() const;

    /// Prepares the node for its visit and returns its flags.
    std::uint32_t applyParentTransform(const Mat4& parentTransform, std::uint32_t parentFlags);
    /// The model-view matrix below that of the parent.
    Mat4 transform(const Mat4& parentTransform) const;
    void markMoved() { m_transformUpdated = m_verticesDirty = true; }

    static bool nodeZOrderLess(const Node* left, const Node* right);
    static int nextOrderOfArrival();

    /// Links a child that is in its list already, and enters it where this node is running.
    void welcomeChild(Node* child);
    /// Visits the children that stand behind this node, and returns the index of the first that doesn't.
    std::size_t visitChildrenBehind(const Vector<Node*>& children, Renderer* renderer, std::uint32_t flags);
    void visitChildrenFrom(const Vector<Node*>& children, std::size_t index, Renderer* renderer, std::uint32_t flags);

    // What every visit reads comes first: a busy scene waits for memory above all.
    bool m_transformUpdated = true; // since the last visit
    bool m_verticesDirty = true;    // moved or shown since the last `updateTransform`
    bool m_usingNormalizedPosition = false;
    bool m_normalizedPositionDirty = false;
    bool m_contentSizeDirty = true; // since the last visit
    bool m_reorderChildDirty = false;
    bool m_visible = true;
    std::uint16_t m_cameraMask = 1;
    float m_globalZOrder = 0;
    Vector<Node*> m_children;
    Director* m_director;
    Node* m_parent = nullptr;
    int m_localZOrder = 0;
    int m_orderOfArrival = 0;

    LocalTransform m_localTransform;
    Mat4 m_modelViewTransform;
    Size m_contentSize;
    RefPtr<GLProgramState> m_glProgramState;

    Vec2 m_anchorPoint;
    Vec2 m_normalizedPosition;
    bool m_isTransitionFinished = false;

    std::uint8_t m_realOpacity = 255;
    std::uint8_t m_displayedOpacity = 255;
    Color3B m_realColor = Color3B::WHITE;
    Color3B m_displayedColor = Color3B::WHITE;
    bool m_cascadeOpacityEnabled = false;
    bool m_cascadeColorEnabled = false;

    int m_tag = INVALID_TAG;
    std::string m_name;
    std::size_t m_hashOfName = 0;
    void* m_userData = nullptr;
    RefPtr<Ref> m_userObject;

    std::unique_ptr<ComponentContainer> m_componentContainer;

    std::function<void()> m_onEnterCallback;
    std::function<void()> m_onExitCallback;
    std::function<void()> m_onEnterTransitionDidFinishCallback;
    std::function<void()> m_onExitTransitionDidStartCallback;

private:
    friend class ChildLifeCycle;

    void appendChild(Node* child, int localZOrder);
    /// What the parent hands down: white and 255 where it doesn't cascade.
    Color3B getCascadedColor() const;
    std::uint8_t getCascadedOpacity() const;
    Color3B computeDisplayedColor(const Color3B& parentColor) const;
    void updateAnchorPointInPoints();

    // An enter or exit call of the parent is under way: a removal from inside it leaves the exit to that call.
    bool m_enteringOrExiting = false;
};

} // namespace engine
