#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/core/Mat4.h"
#include "engine/core/Quaternion.h"
#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"
#include "engine/core/Scheduler.h"
#include "engine/core/Vec3.h"
#include "engine/core/Vector.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>

namespace engine {

class Action;
class ActionManager;
struct AffineTransform;
class Camera;
class Component;
class ComponentContainer;
class Director;
class EventDispatcher;
class GLProgram;
class GLProgramState;
class Renderer;
class Scene;
class Touch;

/// The element of the scene graph: an ordered tree of children, a transform, a colour, and a target for timers,
/// actions and event listeners. Main thread only.
///
/// Local Z orders the siblings: children below 0 are drawn behind their parent, all others in front of it.
/// Rotations and skews are in degrees, clockwise; positions and sizes in points, with y upwards.
class Node : public Ref {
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

    virtual bool init();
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
    virtual float getScaleX() const { return m_scaleX; }
    virtual void setScaleY(float scaleY);
    virtual float getScaleY() const { return m_scaleY; }
    virtual void setScaleZ(float scaleZ);
    virtual float getScaleZ() const { return m_scaleZ; }
    virtual void setScale(float scale);
    virtual void setScale(float scaleX, float scaleY);
    /// The x scale; the others may differ.
    virtual float getScale() const { return m_scaleX; }

    virtual void setPosition(const Vec2& position);
    virtual void setPosition(float x, float y);
    virtual const Vec2& getPosition() const { return m_position; }
    virtual void getPosition(float* x, float* y) const;
    virtual void setPositionX(float x);
    virtual float getPositionX() const { return m_position.x; }
    virtual void setPositionY(float y);
    virtual float getPositionY() const { return m_position.y; }
    virtual void setPositionZ(float z);
    virtual float getPositionZ() const { return m_positionZ; }
    virtual void setPosition3D(const Vec3& position);
    virtual Vec3 getPosition3D() const;
    /// A position as a fraction of the parent's size. The next visit resolves it, and again whenever that size changes.
    virtual void setNormalizedPosition(const Vec2& position);
    virtual const Vec2& getNormalizedPosition() const { return m_normalizedPosition; }

    virtual void setSkewX(float skewX);
    virtual float getSkewX() const { return m_skewX; }
    virtual void setSkewY(float skewY);
    virtual float getSkewY() const { return m_skewY; }

    /// The point of the node that stands at its position and that it turns about, as a fraction of its size.
    virtual void setAnchorPoint(const Vec2& anchorPoint);
    virtual const Vec2& getAnchorPoint() const { return m_anchorPoint; }
    virtual const Vec2& getAnchorPointInPoints() const { return m_anchorPointInPoints; }
    /// The node turns and scales about its anchor still, but its lower left corner stands at the position.
    virtual void setIgnoreAnchorPointForPosition(bool ignore);
    virtual bool isIgnoreAnchorPointForPosition() const { return m_ignoreAnchorPointForPosition; }

    virtual void setContentSize(const Size& contentSize);
    virtual const Size& getContentSize() const { return m_contentSize; }

    virtual void setRotation(float degrees);
    virtual float getRotation() const { return m_rotationZ_X; }
    /// Degrees about x, y and z.
    virtual void setRotation3D(const Vec3& degrees);
    virtual Vec3 getRotation3D() const;
    virtual void setRotationQuat(const Quaternion& rotation);
    virtual const Quaternion& getRotationQuat() const;
    /// Shears along x by turning only the y axis; the other one shears along y. Equal values make a plain rotation.
    virtual void setRotationSkewX(float degrees);
    virtual float getRotationSkewX() const { return m_rotationZ_X; }
    virtual void setRotationSkewY(float degrees);
    virtual float getRotationSkewY() const { return m_rotationZ_Y; }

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
    ///
    /// Whatever is removed lives until the end of the frame. So operations may call the application, which may remove
    /// their node or any above it, and go on: they need not hold it.
    virtual void removeFromParent();
    virtual void removeFromParentAndCleanup(bool cleanup);
    virtual void removeChild(Node* child, bool cleanup = true);
    virtual void removeChildByTag(int tag, bool cleanup = true);
    virtual void removeChildByName(const std::string& name, bool cleanup = true);
    virtual void removeAllChildren();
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
    virtual bool isRunning() const { return m_running; }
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
    virtual void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags);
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

    /// @name Services
    /// What is registered while the node is not running starts paused and runs from `onEnter` on.
    /// @{
    virtual void setEventDispatcher(EventDispatcher* dispatcher);
    virtual EventDispatcher* getEventDispatcher() const { return m_eventDispatcher.get(); }
    virtual void setActionManager(ActionManager* actionManager);
    virtual ActionManager* getActionManager() { return m_actionManager.get(); }
    virtual const ActionManager* getActionManager() const { return m_actionManager.get(); }
    virtual void setScheduler(Scheduler* scheduler);
    virtual Scheduler* getScheduler() { return m_scheduler.get(); }
    virtual const Scheduler* getScheduler() const { return m_scheduler.get(); }

    virtual Action* runAction(Action* action);
    void stopAllActions();

    /// Calls `update` every frame.
    void scheduleUpdate();
    void unscheduleUpdate();
    /// Intervals and delays are in seconds; interval 0 means every frame.
    void schedule(ScheduleSelector selector);
    void schedule(ScheduleSelector selector, float interval);
    void scheduleOnce(ScheduleSelector selector, float delay);
    void schedule(const std::function<void(float)>& callback, const std::string& key);
    void schedule(const std::function<void(float)>& callback, float interval, const std::string& key);
    /// Calls back `repeat` + 1 times.
    void schedule(const std::function<void(float)>& callback, float interval, unsigned int repeat, float delay,
                  const std::string& key);
    void scheduleOnce(const std::function<void(float)>& callback, float delay, const std::string& key);
    void unschedule(ScheduleSelector selector);
    void unschedule(const std::string& key);
    /// Ends every timer of the node and its per-frame update.
    void unscheduleAllCallbacks();
    bool isScheduled(const std::string& key) const;

    virtual void resume();
    virtual void pause();
    /// Runs the components. Called every frame after `scheduleUpdate`, with the seconds since the last one.
    virtual void update(float seconds);
    /// @}

    /// @name Transforms
    /// @{
    virtual const Mat4& getNodeToParentTransform() const;
    virtual AffineTransform getNodeToParentAffineTransform() const;
    /// Into the space of `ancestor`; null stands for the world.
    virtual Mat4 getNodeToParentTransform(Node* ancestor) const;
    virtual AffineTransform getNodeToParentAffineTransform(Node* ancestor) const;
    /// Holds until the next change of the geometry.
    virtual void setNodeToParentTransform(const Mat4& transform);
    virtual const Mat4& getParentToNodeTransform() const;
    virtual AffineTransform getParentToNodeAffineTransform() const;
    virtual Mat4 getNodeToWorldTransform() const;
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
    virtual void setOpacityModifyRGB(bool modify);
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
    void markTransformDirty() { m_inverseDirty = m_transformDirty = m_transformUpdated = m_verticesDirty = true; }

    static bool nodeZOrderLess(const Node* left, const Node* right);
    static int nextOrderOfArrival();

    /// @name Lists of children
    /// For this class and others with a list of their own. The life-cycle calls run application code that may change
    /// the very list that is walked: these operations walk a copy, pass over children that have left meanwhile, and
    /// enter and exit each child once.
    /// @{
    void enterChildren(const Vector<Node*>& children);
    void exitChildren(const Vector<Node*>& children);
    void callChildren(const Vector<Node*>& children, void (Node::*operation)());
    /// Links a child that is in its list already, and enters it where this node is running.
    void welcomeChild(Node* child);
    void removeFromList(Vector<Node*>& children, Node* child, bool cleanup);
    void removeAllFromList(Vector<Node*>& children, bool cleanup);

    /// Visits the children that stand behind this node, and returns the index of the first that doesn't.
    std::size_t visitChildrenBehind(const Vector<Node*>& children, Renderer* renderer, std::uint32_t flags);
    void visitChildrenFrom(const Vector<Node*>& children, std::size_t index, Renderer* renderer, std::uint32_t flags);
    /// @}

    // What changes when the node moves comes first, then what every visit reads: a busy scene waits for memory above
    // all.
    Vec2 m_position;
    float m_rotationZ_X = 0; // about z, shearing along x
    float m_rotationZ_Y = 0; // about z, shearing along y
    mutable bool m_transformDirty = true;
    mutable bool m_inverseDirty = true;
    mutable bool m_rotationQuatDirty = false; // only the angles are up to date
    bool m_transformUpdated = true;           // since the last visit
    bool m_verticesDirty = true;              // moved or shown since the last `updateTransform`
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

    float m_rotationX = 0;
    float m_rotationY = 0;
    Vec2 m_anchorPointInPoints;
    float m_scaleX = 1;
    float m_scaleY = 1;
    float m_scaleZ = 1;
    float m_positionZ = 0;
    float m_skewX = 0;
    float m_skewY = 0;
    Size m_contentSize;
    RefPtr<GLProgramState> m_glProgramState;
    Mat4 m_modelViewTransform;
    mutable Mat4 m_transform;

    mutable Mat4 m_inverse;
    mutable Quaternion m_rotationQuat;
    Vec2 m_anchorPoint;
    Vec2 m_normalizedPosition;
    bool m_ignoreAnchorPointForPosition = false;
    bool m_running = false;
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

    RefPtr<Scheduler> m_scheduler;
    RefPtr<ActionManager> m_actionManager;
    RefPtr<EventDispatcher> m_eventDispatcher;
    std::unique_ptr<ComponentContainer> m_componentContainer;

    std::function<void()> m_onEnterCallback;
    std::function<void()> m_onExitCallback;
    std::function<void()> m_onEnterTransitionDidFinishCallback;
    std::function<void()> m_onExitTransitionDidStartCallback;

private:
    void appendChild(Node* child, int localZOrder);
    void enterChild(Node* child);
    /// Enters a child that comes while this node is running.
    void enterLateChild(Node* child);
    void leaveChild(Node* child);
    /// Enters a child whose callbacks gave it to another running node while it exited from this one.
    void enterWhereMoved(Node* child);
    void dismissChild(Node* child, bool cleanup);
    /// What the parent hands down: white and 255 where it doesn't cascade.
    Color3B getCascadedColor() const;
    std::uint8_t getCascadedOpacity() const;
    Color3B computeDisplayedColor(const Color3B& parentColor) const;
    void updateAnchorPointInPoints();
    void markRotationDirty();
    void updateRotationQuat() const;
    void updateRotation3D();
    void computeTransform() const;
    void computeTransform3D(const Vec2& pivot, const Vec2& scaledAnchor) const;

    // An enter or exit call of the parent is under way: a removal from inside it leaves the exit to that call.
    bool m_enteringOrExiting = false;
};

/// Whether a point on the screen, seen through the camera, lies in the rectangle. `worldToLocal` leads into the space
/// of the rectangle; `hitPoint`, if given, receives the point there, whenever the view ray meets the rectangle's plane.
bool isScreenPointInRect(const Vec2& screenPoint, const Camera* camera, const Mat4& worldToLocal, const Rect& rect,
                         Vec3* hitPoint = nullptr);

} // namespace engine
